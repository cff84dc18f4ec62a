/*
 * Walks the opcodes of a PICT file and collects each copy of pixels, unpacked, as a Blit. After
 * the file header, size, frame and version, run fetches opcodes until the end mark, and carryOut
 * either reads a copy, notes a colour or skips the data. The position in the input is shared by
 * all steps, so each opcode must consume exactly its own data or the next one is misread. Damage
 * anywhere throws and discards the copies gathered so far.
 */
#include "formats/PICT/PictInterpreter.h"

#include <algorithm>

#include "formats/common/CodecSupport.h"
#include "formats/PICT/PictInput.h"
#include "formats/PICT/PictUnpack.h"

namespace Pict {

namespace {

enum Opcode {
  BkPixPat = 0x12,
  PnPixPat = 0x13,
  FillPixPat = 0x14,
  OpColor = 0x1F,
  BitsRect = 0x90,
  BitsRegion = 0x91,
  PackBitsRect = 0x98,
  PackBitsRegion = 0x99,
  Opcode_9A = 0x9A,
  DirectBitsRegion = 0x9B,
  EndOfPicture = 0xFF,
};

/// What follows the fixed bytes of an opcode.
enum Tail { Nothing, Text, Region, WordLength, LongLength };

// Covers the opcodes from first to last inclusive. The fixed bytes come before the tail. Rules
// must stay sorted and free of overlaps, because skipData searches them by halving.
struct SkipRule {
  int first, last;
  int bytes;
  Tail tail = Nothing;
};

/// Opcodes that have data but no effect on the image.
constexpr SkipRule skipRules[] = {
    {0x01, 0x01, 0, Region},
    {0x02, 0x02, 8},
    {0x03, 0x03, 2},
    {0x04, 0x04, 1},
    {0x05, 0x05, 2},
    {0x06, 0x07, 4},
    {0x08, 0x08, 2},
    {0x09, 0x0A, 8},
    {0x0B, 0x0C, 4},
    {0x0D, 0x0D, 2},
    {0x0E, 0x0F, 4},
    {0x10, 0x10, 8},
    {0x11, 0x11, 1},
    {0x15, 0x16, 2},
    {0x1A, 0x1B, 6},
    {0x1D, 0x1D, 6},
    {0x20, 0x20, 8},
    {0x21, 0x21, 4},
    {0x22, 0x22, 6},
    {0x23, 0x23, 2},
    {0x24, 0x27, 0, WordLength},
    {0x28, 0x28, 4, Text},
    {0x29, 0x2A, 1, Text},
    {0x2B, 0x2B, 2, Text},
    {0x2C, 0x2F, 0, WordLength},
    {0x30, 0x37, 8},
    {0x40, 0x47, 8},
    {0x50, 0x57, 8},
    {0x60, 0x67, 12},
    {0x68, 0x6F, 4},
    {0x70, 0x77, 0, Region},
    {0x80, 0x87, 0, Region},
    {0x92, 0x97, 0, WordLength},
    {0x9C, 0x9F, 0, WordLength},
    {0xA0, 0xA0, 2},
    {0xA1, 0xA1, 2, WordLength},
    {0xA2, 0xAF, 0, WordLength},
    {0xD0, 0xFE, 0, LongLength},
    {0x8100, 0xFFFF, 0, LongLength},
};

constexpr int pixelMapFlag = 0x8000;  // in the row bytes

// Serves for one picture: run moves the result out, which its && qualifier makes visible at the
// call.
class Interpreter {
 public:
  explicit Interpreter(std::span<std::uint8_t const> file) : input_(file) {}

  Picture run() &&;

 private:
  int get_op();
  void carryOut(int opcode);
  void skipData(int opcode);
  void read_pattern();
  void readIndexedMap(Blit& blit);
  void do_bits(bool hasRegion);
  void do_direct();
  void readPlace(Blit& blit);
  std::vector<std::uint8_t> readRows(pixMap const& map, int rowBytes);

  Input input_;
  // Sets the width of opcodes, so it must be known before get_op is called.
  int version_ = 0;
  // The colour in force now; each copy takes its own along in readPlace, so a later change doesn't
  // touch it.
  RGBColour opColour_ = black;
  // Counts over the whole file, patterns included, so that many small maps are held to the same
  // limit as one big one.
  std::int64_t pixelsUnpacked_ = 0;
  Picture picture_;
};

int Interpreter::get_op() {
  if (version_ == 1) return input_.read_byte();
  // Opcodes of version 2 start at even positions. Data that ends at 601 is followed by a filler
  // byte, and the opcode is at 602. Counting from the start of the file works because the file
  // header has an even length.
  input_.skip(input_.position() % 2);
  return input_.read_word();
}

void Interpreter::skipData(int opcode) {
  // The opcode itself tells the length here: 0x0C00 gives 24 bytes.
  if (opcode >= 0x0100 && opcode <= 0x7FFF) return input_.skip(opcode >> 7);
  // Finds the first rule that doesn't end before the opcode. For 0x25 that is 0x24 to 0x27; for
  // 0x17 it is the one from 0x1A, which begins too late, so 0x17 has no data. The last rule
  // reaches 0xFFFF, so the search always finds one.
  auto const rule = std::ranges::lower_bound(skipRules, opcode, {}, &SkipRule::last);
  if (opcode < rule->first) return;
  input_.skip(rule->bytes);
  switch (rule->tail) {
    case Nothing:
      return;
    case Text:
      return input_.skip_text();
    case Region:
      // A stated size below 2 gives a negative count, which read_n refuses.
      return input_.skip_poly_or_region();
    case WordLength:
      return input_.skip(input_.read_word());
    case LongLength:
      return input_.skip(input_.read_long());
  }
}

std::vector<std::uint8_t> Interpreter::readRows(pixMap const& map, int rowBytes) {
  if (!map.bounds.isValid()) failCorrupted();
  // The product is formed in 64 bits because two sides of up to 65535 overflow an int. The test
  // comes before unpacking, so a small file can't demand a huge buffer.
  pixelsUnpacked_ += std::int64_t{map.bounds.width()} * map.bounds.height();
  if (pixelsUnpacked_ > 0 && !CodecSupport::canHold(input_.size(), 1, pixelsUnpacked_))
    failCorrupted();
  // Clears the flag and leaves the length: 0x8010 becomes 16.
  return unpackbits(input_, map, rowBytes & ~pixelMapFlag);
}

void Interpreter::readIndexedMap(Blit& blit) {
  pixMap const& map = blit.map = input_.read_pixmap();
  if (map.pixelType != 0 || map.componentCount != 1 ||
      map.pixelSize != map.componentSize || map.pixelSize > 8)
    failCorrupted();
  blit.colours = input_.read_colour_table();
}

void Interpreter::read_pattern() {
  constexpr int pixelPattern = 1, ditherPattern = 2;
  int const type = input_.read_word();
  if (type == ditherPattern) return input_.skip(13);
  if (type != pixelPattern) failCorrupted();
  input_.skip(8);
  int const rowBytes = input_.read_word();
  Blit pattern;
  readIndexedMap(pattern);
  // The rows are dropped, but how long packed rows are shows only in unpacking them, so this is
  // what moves the input past the pattern.
  readRows(pattern.map, rowBytes);
}

void Interpreter::readPlace(Blit& blit) {
  // Clipping keeps later row access inside the unpacked data: columns 90 to 120 of a map 100 wide
  // become 90 to 100. Rectangles that lie apart give a negative side and fail, while those that
  // merely touch give an empty copy.
  blit.source = rectinter(blit.map.bounds, input_.read_rect());
  blit.destination = rectinter(picture_.frame, input_.read_rect());
  blit.mode = input_.read_word();
  blit.opColour = opColour_;
  if (!blit.source.isValid() || !blit.destination.isValid()) failCorrupted();
}

void Interpreter::do_bits(bool hasRegion) {
  Blit& blit = picture_.blits.emplace_back();
  int const rowBytes = input_.read_word();
  if (rowBytes & pixelMapFlag) {
    readIndexedMap(blit);
  } else {
    blit.map.bounds = input_.read_rect();
    // A bitmap has no colour table; a clear bit is white and a set one black.
    blit.colours = {white, black};
  }
  readPlace(blit);
  // The region is passed over, not applied, so the copy covers its full rectangle. It lies between
  // the place and the rows.
  if (hasRegion) input_.skip_poly_or_region();
  blit.rows = readRows(blit.map, rowBytes);
  // Has to follow readRows, which needs the stored size; afterwards each index fills a byte.
  blit.map.pixelSize = 8;
}

void Interpreter::do_direct() {
  Blit& blit = picture_.blits.emplace_back();
  input_.skip(6);  // an address, and row bytes that the bounds tell too
  pixMap const& map = blit.map = input_.read_pixmap();
  bool const isStoredPlainly = map.packType == 1 || map.packType == 2;
  // Plain rows are refused from shortestPackedRow on; shorter ones pass whatever the pack type
  // says.
  if (isStoredPlainly && map.pixelSize > 8 && map.rowLength() >= shortestPackedRow)
    failCorrupted();
  readPlace(blit);
  blit.rows = readRows(map, 0);
}

void Interpreter::carryOut(int opcode) {
  switch (opcode) {
    case BkPixPat:
    case PnPixPat:
    case FillPixPat:
      return read_pattern();
    case OpColor:
      opColour_ = input_.read_rgb();
      return;
    case BitsRect:
    case PackBitsRect:
      return do_bits(false);
    case BitsRegion:
    case PackBitsRegion:
      return do_bits(true);
    case Opcode_9A:
      return do_direct();
    case DirectBitsRegion:
      // No skip rule covers this opcode, so the default branch would take its data for opcodes.
      failCorrupted();
    default:
      return skipData(opcode);
  }
}

Picture Interpreter::run() && {
  input_.skip(fileHeaderBytes);
  // A stated size beyond the whole file is damage; a smaller one isn't checked further.
  if (input_.read_word() > input_.size()) failCorrupted();
  Rect const frame = picture_.frame = input_.read_rect();
  version_ = input_.read_version();
  if (version_ == 0 ||
      !CodecSupport::canHold(input_.size(), frame.height(), frame.width()))
    failCorrupted();
  // The end mark is the one regular way out. A file that stops earlier makes get_op throw.
  for (int opcode; (opcode = get_op()) != EndOfPicture;) carryOut(opcode);
  return std::move(picture_);
}

}  // namespace

Picture interpretPict(std::span<std::uint8_t const> file) {
  return Interpreter(file).run();
}

}  // namespace Pict
