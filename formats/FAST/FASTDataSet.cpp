/*
 * Reads the header of a FAST product and answers questions about its frames. The constructor does
 * all the file work: it loads the header text, has three records parsed from it and then asks the
 * first of them whether the bands can be decoded. That result is kept for isDecodable, and getters
 * such as dimensions look into the parsed records.
 */
#include "formats/FAST/FASTDataSet.h"

#include <algorithm>
#include <string>

#include "core/codec/ImageFormatCodec.h"
#include "formats/common/geo/CorrelationCSInfo.h"
#include "formats/common/text/AsciiText.h"
#include "formats/FAST/FASTFileIO.h"

namespace {

constexpr unsigned int maxHeaderBytes = 5000;

/// Empty when it can't be read or is too long for a header.
std::string textOf(Orvi::FileSpecifier const& headerFile) {
  FASTFileIO::Handle const file(FASTFileIO::FileOpen(headerFile));
  if (!file) return {};
  unsigned int const size = FASTFileIO::FileSeek(file.get(), 0, FASTFileIO::FromEnd);
  if (!FASTFileIO::isValidSize(size) || size > maxHeaderBytes) return {};
  std::string text(size, '\0');
  FASTFileIO::FileSeek(file.get(), 0, FASTFileIO::FromStart);
  // A short read counts as a failure, so that no partly filled text is parsed.
  return FASTFileIO::FileRead(file.get(), size, text.data()) == size ? text : "";
}

}  // namespace

FASTDataSet::FASTDataSet(FASTFormatCodec const& codec,
                         Orvi::FileSpecifier const& headerFile, DataSetType type,
                         Orvi::FindFileInterface* finder)
    : headerFile_(headerFile), type_(type) {
  decodability_ = parse() ? adm_.isDecodable(headerFile, codec, finder)
                          : Orvi::ImageFormatCodec::NotThisFormat;
}

bool FASTDataSet::parse() {
  constexpr int recordBytes = FASTHeader::recordBytes;
  std::string text = textOf(headerFile_);
  // Line feeds stay: each is the last of a line's 80 characters, and offsets count it.
  std::erase(text, '\r');
  // Exactly three records from here on: a shorter text is filled up with zero bytes, so that each
  // readFromBuffer finds a full record at 0, 1 or 2 times recordBytes.
  text.resize(3 * recordBytes);
  return adm_.readFromBuffer(text.data(), 0) &&
         radio_.readFromBuffer(text.data(), recordBytes) &&
         geo_.readFromBuffer(text.data(), 2 * recordBytes);
}

bool FASTDataSet::getBiasGain(int frame, double& bias, double& gain) const {
  // Bias and gain follow the order of the header's bands, but frames count only the usable ones,
  // hence the search by code. With bands 1, 2 and 3 of which 2 is unusable, frame 1 has code 3 and
  // takes entry 2.
  auto const place =
      std::ranges::find(adm_.bands, getBandCode(frame), &AdmHeader::_FASTBand::code) -
      adm_.bands.begin();
  if (place >= std::ssize(radio_.entries)) return false;
  bias = radio_.entries[place].bias;
  gain = radio_.entries[place].gain;
  return true;
}

void FASTDataSet::dimensions(int, int& rows, int& columns) const {
  rows = adm_.rows;
  columns = adm_.columns;
}

void FASTDataSet::getResolution_2(int, Orvi::Vector2d& resolution) const {
  resolution.set(adm_.pixelSize, adm_.pixelSize);
}

void FASTDataSet::getResolutionUnits_2(int,
                                       Orvi::FormatCodecCorrelation::Units& units) const {
  units = Orvi::FormatCodecCorrelation::Metres;
}

void FASTDataSet::getInsertionPoint_2(int, Orvi::Point3d& point) const {
  GeoHeader::Corner const& corner = geo_.corners[GeoHeader::LowerLeft];
  point = {corner.easting, corner.northing, 0.0};
}

int FASTDataSet::getReferenceSystem(int) const {
  if (geo_.projection == GeoHeader::UTM) return CorrelationCSInfo::UTM;
  if (geo_.projection == GeoHeader::StatePlane) return CorrelationCSInfo::StatePlane;
  return CorrelationCSInfo::UnknownSystem;
}

int FASTDataSet::getReferenceDatum(int) const {
  // The field is too short for "OldHawaii" and "PuertoRico".
  static constexpr std::string_view starts[] = {"NAD27", "NAD83", "WGS72",
                                                "WGS84", "OldHa", "Puert"};
  // The list must keep the order of CorrelationCSInfo::ReferenceDatum: NAD83 at index 1 gives 2,
  // and an unknown datum gives -1 + 1 = 0.
  return CodecSupport::placeAmong(starts, geo_.datum.substr(0, 5)).value_or(-1) + 1;
}
