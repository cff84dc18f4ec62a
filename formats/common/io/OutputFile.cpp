#include "formats/common/io/OutputFile.h"

#include <unistd.h>

#include "core/base/ORVIException.h"

namespace CodecSupport {

OutputFile::~OutputFile() {
  stream_.close();
  if (!created_.empty()) ::unlink(created_.c_str());
}

bool OutputFile::create(Orvi::FileSpecifier const& file) {
  std::string path = file.path();
  if (path.empty() || !created_.empty()) return false;
  try {
    stream_.open(file, true);
  } catch (Orvi::ORVIException* thrown) {
    delete thrown;
    return false;
  }
  created_ = std::move(path);
  return true;
}

void OutputFile::createOrThrow(Orvi::FileSpecifier const& file) {
  if (!create(file))
    throw new Orvi::ORVIException(
        Orvi::AsciiStringBuffer("Bad File name. Cannot open file."));
}

bool OutputFile::complete() {
  stream_.close();
  if (created_.empty() || stream_.failed()) return false;
  created_.clear();
  return true;
}

}  // namespace CodecSupport
