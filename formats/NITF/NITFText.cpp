/*
 * Reads the identifier, title and data position of a text segment from its subheader; the object
 * stays invalid when the segment isn't found.
 */
#include "formats/NITF/NITFText.h"

#include "formats/NITF/NITFFieldReader.h"
#include "formats/NITF/NITFFileHeader.h"

NITFText::NITFText(NITFFileHeader* file, Orvi::SeekableDataStreamInterface* stream,
                   int segmentIndex) {
  auto const* const segment = file->findSegment(segmentIndex, NITFLocal::TextSegment);
  if (!segment) return;
  isValid_ = NITFFieldReader::succeeds([&] {
    auto const bytes =
        NITFFieldReader::load(*stream, segment->subheaderStart, segment->subheaderLength);
    NITFFieldReader fields(bytes);
    fields.seek(2);
    identifier_ = fields.trimmed(file->isVersion21() ? 7 : 10);
    // An absolute position, so the title doesn't depend on which width the identifier had.
    fields.seek(26);
    title_ = fields.trimmed(80);
    offset_ = segment->dataStart;
    length_ = segment->dataLength;
  });
}
