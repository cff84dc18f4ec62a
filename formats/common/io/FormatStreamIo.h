#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "core/base/FileSpecifier.h"
#include "core/codec/SeekableDataStreamInterface.h"

/// The buffered file stream that codecs read and write through. It never overwrites an
/// existing file. One stream serves one thread, but for `readAt`.
class FormatStreamIo : public Orvi::SeekableDataStreamInterface {
 public:
  static constexpr int bufferBytes = 8192;

  FormatStreamIo();
  /// Opens the file for reading; throws when that fails.
  explicit FormatStreamIo(Orvi::FileSpecifier const& file);
  FormatStreamIo(FormatStreamIo const&) = delete;
  FormatStreamIo& operator=(FormatStreamIo const&) = delete;
  ~FormatStreamIo() override;

  void read(int count, unsigned char* buffer, int& got) override;
  bool write(int count, unsigned char const* data) override;
  /// Only for reading once it was closed.
  bool open(StreamMode mode) override;
  /// Reading: back to the start. Writing: flushes, and answers false when any byte was
  /// lost so far.
  bool reset() override;
  void close() override;
  /// -1 when the move failed or the new position does not fit an int.
  int seek(int offset, SeekBase base) override;
  virtual void open(Orvi::FileSpecifier file, bool forWriting);

  /// Whether any write, flush or the closing of a written file failed since the file was
  /// opened.
  bool failed() const;
  /// Fills all of `bytes` from `position` on, or answers false. Moves neither position
  /// nor buffer.
  bool readAt(std::int64_t position, std::span<std::uint8_t> bytes) const;
  /// The length of the file, waiting output included; -1 when it has none.
  std::int64_t size() const;
  /// Like `seek`, for files of any length.
  std::int64_t seek64(std::int64_t offset, SeekBase base);

  /// Whether a new file of this name can be created.
  static bool isWriteableFilename(Orvi::FileSpecifier const& file);
  /// Whether it is a path to a regular file that this process may read.
  static bool doesFileExist(Orvi::FileSpecifier const& file);
  /// Removes nothing and answers true.
  static bool removeFile(Orvi::FileSpecifier const& file);

 private:
  bool openPath(StreamMode mode);
  bool flush();
  std::int64_t logicalPosition() const;
  void dropBuffer();

  std::string path_;
  int descriptor_ = -1;
  StreamMode mode_ = Closed;
  unsigned char* cursor_ = buffer_;
  int available_ = 0;       // bytes not yet read
  int room_ = bufferBytes;  // bytes that can still be written
  int lastFill_ = 0;
  std::int64_t position_ = 0;  // reading: in the file, behind the buffer
  bool failed_ = false;
  unsigned char buffer_[bufferBytes];
};
