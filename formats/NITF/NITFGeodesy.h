#pragma once

/// Places on WGS 84. Letters of the Military Grid Reference System (MGRS) are numbered
/// from 0 for A.
namespace NITFUtil {

/// A text like "33UXP0500444996" in metres. `hemisphere` gets 'N' or 'S'.
bool MGRS_To_UTM(char const* text, long* zone, char* hemisphere, double* easting,
                 double* northing);
/// Splits it into the zone (0 without one), three letters, and metres within the square
/// that they name. 0, or 1 when it isn't of that form.
long Break_MGRS_String(char const* text, long* zone, long* letters, double* easting,
                       double* northing, long* precision);
/// The column letters that a zone has, and the northing at which its row letters start.
void Get_Grid_Values(long zone, long* lowestLetter, long* highestLetter,
                     double* patternOffset);
/// 0, or 1 for a letter that names no band.
long Get_Latitude_Band_Min_Northing(long bandLetter, double* minNorthing);

/// In degrees.
double WGS84_Geocentric_Latitude_To_Geodetic_Latitude(double latitude);

}  // namespace NITFUtil
