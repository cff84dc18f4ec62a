/*
 * Ties a newly created file to the life of an object. `create` notes the path in `created_` once
 * the file is open, and `complete` clears it when every byte was written. The destructor removes
 * whatever path is still noted.
 */
#include "formats/common/io/OutputFile.h"

#include <unistd.h>

#include <algorithm>

#include "core/base/ORVIException.h"

namespace CodecSupport {

OutputFile::~OutputFile() {
  stream_.close();
  if (!created_.empty()) ::unlink(created_.c_str());
}

bool OutputFile::create(Orvi::FileSpecifier const& file) {
  std::string path = file.path();
  // While a path is noted, a second file is refused; it would take the place of the path to
  // remove.
  if (path.empty() || !created_.empty()) return false;
  try {
    stream_.open(file, true);
  } catch (Orvi::ORVIException* thrown) {
    // The exception is thrown as a pointer, so whoever catches it has to delete it.
    delete thrown;
    return false;
  }
  // Set only after the file was created, so that the destructor never removes one that was there
  // before.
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
  // Asked after closing, because the last flush and the close itself can fail too. `created_` then
  // stays set and the destructor removes the file.
  if (created_.empty() || stream_.failed()) return false;
  created_.clear();
  return true;
}

bool writeBytes(Orvi::DataStreamInterface& stream, void const* bytes,
                std::int64_t count) {
  // The largest power of two that fits an int: 3 GiB go out in three writes.
  constexpr std::int64_t mostAtOnce = 1 << 30;
  for (std::int64_t done = 0; done < count; done += mostAtOnce)
    if (!stream.write(static_cast<int>(std::min(count - done, mostAtOnce)),
                      static_cast<unsigned char const*>(bytes) + done))
      return false;
  return true;
}

}  // namespace CodecSupport
