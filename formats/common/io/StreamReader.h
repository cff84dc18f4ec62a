#pragma once

#include <cstdint>
#include <memory>

#include "core/codec/SeekableDataStreamInterface.h"

namespace CodecSupport {

class StreamReader;

/// A stream that several decoders read in turns, each through a `StreamReader`.
class SharedStream {
 public:
  /// The stream must outlive all reading.
  explicit SharedStream(Orvi::DataStreamInterface& stream) : stream_(stream) {}

 private:
  friend class StreamReader;

  Orvi::DataStreamInterface& stream_;
  /// Whose turn it is. Rows may be deleted after their file.
  std::shared_ptr<StreamReader*> current_ = std::make_shared<StreamReader*>();
};

/// Reads on where it stopped, whatever other readers did meanwhile. Where the stream
/// can't seek, a reader that was interrupted throws.
class StreamReader : public Orvi::SeekableDataStreamInterface {
 public:
  /// Begins where the stream stands.
  explicit StreamReader(SharedStream const& shared);
  StreamReader(StreamReader const&) = delete;
  StreamReader& operator=(StreamReader const&) = delete;
  ~StreamReader() override;

  void read(int count, unsigned char* bytes, int& got) override;
  bool reset() override;
  /// -1 also where the stream can't seek.
  int seek(int offset, SeekBase base) override;
  // These are for the owner of the stream.
  bool write(int, unsigned char const*) override { return false; }
  bool open(StreamMode) override { return false; }
  void close() override {}

 private:
  void takeTurn();
  void resume();

  Orvi::DataStreamInterface& stream_;
  Orvi::SeekableDataStreamInterface* const seekable_;  // the same, or null
  std::shared_ptr<StreamReader*> const current_;
  std::int64_t interruptedAt_ = -1;
};

}  // namespace CodecSupport
