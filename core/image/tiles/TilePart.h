#pragma once

namespace Orvi {

/// The part of each tile that a transfer moves: of `lines` lines from `line` on, the
/// `bytes` bytes from `byte` on. In memory a tile's part is packed, line after line, and
/// the parts of the tiles follow one another.
struct TilePart {
  int line, lines;
  int byte, bytes;

  long long size() const { return static_cast<long long>(lines) * bytes; }
};

}  // namespace Orvi
