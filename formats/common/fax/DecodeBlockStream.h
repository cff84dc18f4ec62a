#pragma once

#include "core/codec/DataStreamInterface.h"

/// Reads a block of memory, which stays the caller's.
class DecodeBlockStream : public Orvi::DataStreamInterface {
 public:
  DecodeBlockStream(unsigned char const* data, int size);
  ~DecodeBlockStream() override;

  /// `got` is 0, not -1, at the end.
  void read(int count, unsigned char* buffer, int& got) override;
  bool write(int count, unsigned char const* data) override;
  /// Only for reading, and only when closed.
  bool open(StreamMode mode) override;
  bool reset() override;
  void close() override;

 private:
  unsigned char const* data_;
  int size_;
  int position_ = 0;
  int mode_ = Closed;
};
