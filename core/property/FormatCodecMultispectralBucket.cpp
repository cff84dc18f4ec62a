/*
 * Describes one bucket by its number, the total count and a name. All three can be changed after
 * construction.
 */
#include "core/property/FormatCodecMultispectralBucket.h"

namespace Orvi {

FormatCodecMultispectralBucket::FormatCodecMultispectralBucket(
    int bucket, int numBuckets, StringBuffer const& bucketName)
    : bucket_(bucket), numBuckets_(numBuckets), bucketName_(bucketName) {
  identifier_ = MultispectralBucketProperty;
  dataType_ = StructuredValue;
  // A level of its own, unlike the band name property, which stays at OrdinaryLevel.
  level_ = MultispectralBucketLevel;
}

FormatCodecPropertyInterface* FormatCodecMultispectralBucket::clone() const {
  return new FormatCodecMultispectralBucket(*this);
}

int FormatCodecMultispectralBucket::getBucketNum() const { return bucket_; }

// Stored without a look at numBuckets_, so number and count may be set in either order. Like the
// other setters here, it has no failing case and answers true.
bool FormatCodecMultispectralBucket::setBucketNum(int bucket) {
  bucket_ = bucket;
  return true;
}

int FormatCodecMultispectralBucket::getNumBuckets() const { return numBuckets_; }

bool FormatCodecMultispectralBucket::setNumBuckets(int count) {
  numBuckets_ = count;
  return true;
}

bool FormatCodecMultispectralBucket::getBucketName(StringBuffer& name) const {
  name = bucketName_;
  return true;
}

bool FormatCodecMultispectralBucket::setBucketName(StringBuffer const& name) {
  bucketName_ = name;
  return true;
}

}  // namespace Orvi
