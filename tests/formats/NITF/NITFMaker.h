/*
 * Builds small NITF files of version 2.0 or 2.1 in memory from plain structs, so that a test sets
 * just the fields it is about. Image makes one subheader, File puts the header, the subheaders and
 * the data behind one another and works out the lengths, and masked() makes image data that starts
 * with a mask. NITFTest saves such bytes, opens them through the codec and hands out the frames.
 * Fields have fixed widths and no separators, so one byte too many or too few shifts what follows.
 */
#pragma once

#include <gtest/gtest.h>

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "formats/NITF/NITFFormatCodec.h"
#include "tests/support/SessionTest.h"

// GCC 12 sees overlapping copies wherever a literal is put before a temporary string.
#ifndef __clang__
#pragma GCC diagnostic ignored "-Wrestrict"
#endif

// Small NITF files, field by field.

namespace nitftest {

using Bytes = std::vector<std::uint8_t>;

// A longer value is cut, so the field keeps its width in either case.
inline std::string text(std::string value, int width) {
  value.resize(width, ' ');
  return value;
}

// The value must fit: with more digits than `width` the count of zeros wraps around and the
// string's constructor throws.
inline std::string number(long long value, int width) {
  std::string const digits = std::to_string(value);
  return std::string(width - digits.size(), '0') + digits;
}

// At most eight bytes, as a wider shift is undefined. Zero bytes give an empty string, as masked()
// needs when there is no pad value.
inline std::string bigEndian(std::uint64_t value, int bytes) {
  std::string all;
  while (bytes-- > 0) all += static_cast<char>(value >> 8 * bytes);
  return all;
}

// Nothing pads the tag, so it has to come with all its six characters.
inline std::string extension(std::string const& tag, std::string const& data) {
  return tag + number(data.size(), 5) + data;
}

// The length counts the three digits behind it too: records of 59 bytes give 00062, then 000, then
// the records.
inline std::string extensionArea(std::string const& records) {
  return records.empty() ? "00000" : number(records.size() + 3, 5) + "000" + records;
}

enum Version { V21, V20, V20WithEvent };

// 167 bytes, or 207 for V20WithEvent, where 999998 announces a field of 40 more.
inline std::string security(Version version) {
  if (version == V21) return text("U", 161) + "999998";  // which announces nothing here
  return text("U", 161) +
         (version == V20 ? text("", 6) : "999998" + text("An event", 40));
}

// The defaults give 3 x 2 blocks for 21 x 11 pixels, so the blocks at the right and at the bottom
// reach beyond the image.
struct Image {
  int rows = 11, columns = 21;
  int blockWidth = 8, blockHeight = 8;
  int bits = 8;
  char mode = 'B';
  std::string representation = "MONO";
  std::vector<std::string> bands = {"M"};
  std::string compression = "NC";  // with its rate, if it has one
  std::string valueType = "INT";
  std::string tables = "0";    // NLUTS and what follows it, for each band
  std::string corners = " ";   // ICORDS and IGEOLO
  std::string comments = "0";  // NICOM and ICOM
  std::string blocking = {};   // NBPR to NPPBV, in place of what fits
  std::string placement =
      "001"
      "000"
      "0000000000"
      "1.0 ";
  std::string userData = {}, extendedData = {};
  std::string data = {};

  // Rounded up: 21 columns in blocks of 8 give (21 + 7) / 8 = 3.
  int blocksPerRow() const { return (columns + blockWidth - 1) / blockWidth; }
  int blocksPerColumn() const { return (rows + blockHeight - 1) / blockHeight; }
  int numBlocks() const { return blocksPerRow() * blocksPerColumn(); }
  int numBands() const { return static_cast<int>(bands.size()); }

  // A width above 8192 is written as 0000, so a reader has to take it from the number of columns.
  std::string fittingBlocks() const {
    return number(blocksPerRow(), 4) + number(blocksPerColumn(), 4) +
           number(blockWidth > 8192 ? 0 : blockWidth, 4) + number(blockHeight, 4);
  }

  // Blank corners become N in version 2.0. More than nine bands take six digits, a 0 where the
  // single digit would be and then five for the number: 12 gives 000012.
  std::string subheader(Version version) const {
    std::string all =
        "IM" + text("Short name", 10) +
        (version == V21 ? "20210304050607" : "18153400ZNOV94") + text("Target", 17) +
        text("Long name", 80) + security(version) + "0" + text("", 42) + number(rows, 8) +
        number(columns, 8) + text(valueType, 3) + text(representation, 8) +
        text("MAP", 8) + number(bits, 2) + "R" +
        (version != V21 && corners == " " ? "N" : corners) + comments + compression +
        (numBands() > 9 ? number(numBands(), 6) : number(numBands(), 1));
    for (std::string const& band : bands) all += text(band, 8) + "N   " + tables;
    return all + "0" + mode + (blocking.empty() ? fittingBlocks() : blocking) +
           number(bits, 2) + placement + extensionArea(userData) +
           extensionArea(extendedData);
  }
};

struct File {
  std::vector<Image> images;
  Version version = V21;
  std::vector<std::string> texts = {};
  std::string userData = {};

  // Lengths stand before what they measure, so the table and the segments grow side by side and
  // the head is joined on last. Both lengths in the head count their own 18 digits. The head has
  // 342 bytes in versions 2.1 and 2.0 without an event, so the table starts at 360.
  std::string bytes() const {
    std::string table = number(images.size(), 3), segments;
    for (Image const& image : images) {
      table += number(image.subheader(version).size(), 6) + number(image.data.size(), 10);
      segments += image.subheader(version) + image.data;
    }
    table += "000000" + number(texts.size(), 3);
    for (std::string const& body : texts) {
      // Padded to 322 so that it has the same size with either length of security().
      std::string const subheader =
          text("TE" + text("Note", 24) + text("A title", 80) + security(version), 322);
      table += number(subheader.size(), 4) + number(body.size(), 5);
      segments += subheader + body;
    }
    table += "000000" + extensionArea(userData) + "00000";
    std::string const head =
        (version == V21 ? "NITF02.10" : "NITF02.00") + text("03BF01Station", 16) +
        "20200102030405" + text("Title", 80) + security(version) + "00000000000" +
        (version == V21 ? "\x01\x80\xFF" + text("A name", 24) : text("A name", 27)) +
        text("555", 18);
    std::size_t const length = head.size() + 18 + table.size();
    return head + number(length + segments.size(), 12) + number(length, 6) + table +
           segments;
  }
};

/// The table at the start of masked data, and behind it the blocks that aren't empty.
inline std::string masked(std::vector<std::string> const& blocks, bool hasBlockMask,
                          int padBits = 0, std::uint64_t pad = 0) {
  // Offsets count from the first block, not from the table. Blocks of 64, 0 and 64 bytes get 0,
  // FFFFFFFF and 64.
  std::string records, data;
  for (std::string const& block : blocks) {
    if (hasBlockMask) records += bigEndian(block.empty() ? ~0u : data.size(), 4);
    data += block;
  }
  // Whole bytes with the value at their low end: 0xABC in 12 bits becomes 0A BC.
  std::string const code = bigEndian(pad, (padBits + 7) / 8);
  return bigEndian(10 + code.size() + records.size(), 4) +
         bigEndian(hasBlockMask ? 4 : 0, 2) + bigEndian(0, 2) + bigEndian(padBits, 2) +
         code + records + data;
}

class NITFTest : public testsupport::SessionTest {
 protected:
  using Frame = std::unique_ptr<Orvi::ReadImageFileFrameInterface>;

  Orvi::FileSpecifier save(std::string const& bytes) {
    testsupport::writeFile(folder_ / "image.ntf", bytes);
    return testsupport::specifier(folder_ / "image.ntf");
  }
  /// The number of its frames. Those of the file opened before must be gone.
  int openBytes(std::string const& bytes) {
    auto const path = save(bytes);
    file_.reset(codec_.openImage(&path));
    return file_->numFrames();
  }
  int open(Image const& image, Version version = V21) {
    return openBytes(File{{image}, version}.bytes());
  }
  Frame frame(int index = 0) { return Frame(file_->getFrame(index)); }

  // Declared before file_ so that it outlives it, as members are destroyed in reverse order.
  NITFFormatCodec codec_;
  std::unique_ptr<Orvi::ReadImageFileInterface> file_;
};

}  // namespace nitftest
