#pragma once

#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

/// A latitude and a longitude. The getters answer false, and fill nothing, before a value
/// is set.
class FormatCodecLatLonProperty : public FormatCodecPropertyInterface {
 public:
  FormatCodecLatLonProperty();

  FormatCodecPropertyInterface* clone() const override;
  virtual bool getDegreesMinutesSeconds(int& latitudeDegrees,
                                        unsigned int& latitudeMinutes,
                                        double& latitudeSeconds, int& longitudeDegrees,
                                        unsigned int& longitudeMinutes,
                                        double& longitudeSeconds) const;
  virtual bool getDecimalDegrees(double& latitude, double& longitude) const;
  virtual bool getArcSeconds(double& latitude, double& longitude) const;
  /// The degrees carry the sign. They have no -0: set positions between 0 and -1 degree
  /// with setArcSeconds.
  virtual bool setDegreesMinutesSeconds(int latitudeDegrees, unsigned int latitudeMinutes,
                                        double latitudeSeconds, int longitudeDegrees,
                                        unsigned int longitudeMinutes,
                                        double longitudeSeconds);
  virtual bool setDecimalDegrees(double latitude, double longitude);
  virtual bool setArcSeconds(double latitude, double longitude);

  void convertStoDMS(double const& arcSeconds, int& degrees, unsigned int& minutes,
                     double& seconds) const;
  /// False when a part is out of its range.
  bool convertDMStoS(int const& degrees, unsigned int const& minutes,
                     double const& seconds, double& arcSeconds) const;

 protected:
  // In arc seconds.
  double latitude_ = 0;
  double longitude_ = 0;
  bool valueSet_ = false;
};

}  // namespace Orvi
