#pragma once

#include "core/base/StringBuffer.h"
#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

/// One of the places that the bands of a multispectral image are dealt to.
class FormatCodecMultispectralBucket : public FormatCodecPropertyInterface {
 public:
  FormatCodecMultispectralBucket(int bucket, int numBuckets,
                                 StringBuffer const& bucketName);

  FormatCodecPropertyInterface* clone() const override;
  int getBucketNum() const;
  bool setBucketNum(int bucket);
  int getNumBuckets() const;
  bool setNumBuckets(int count);
  bool getBucketName(StringBuffer& name) const;
  bool setBucketName(StringBuffer const& name);

 protected:
  int bucket_;
  int numBuckets_;
  StringBuffer bucketName_;
};

}  // namespace Orvi
