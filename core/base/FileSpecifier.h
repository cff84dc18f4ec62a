#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/base/StringBuffer.h"

namespace Orvi {

/// Names a file, or frames of files by an XML image reference.
class FileSpecifier {
 public:
  enum Type : std::int32_t {
    Path = 0,
    NoFile = 1,
    ImageReference = 2,
  };

  /// No file.
  FileSpecifier();
  FileSpecifier(StringBuffer const& text, Type type);
  FileSpecifier(FileSpecifier const& other);

  virtual ~FileSpecifier();
  virtual Type type() const;
  virtual StringBuffer const& string() const;
  virtual FileSpecifier& operator=(FileSpecifier const& other);
  virtual bool operator==(FileSpecifier const& other) const;
  virtual bool operator!=(FileSpecifier const& other) const;
  virtual void set(StringBuffer const& text, Type type);

  /// A path specifier for a UTF-8 path.
  static FileSpecifier forPath(std::string_view path);
  /// The path in UTF-8, as the system's calls take it; empty for anything but a path.
  std::string path() const;

 private:
  StringBuffer text_;
  Type type_ = NoFile;
};

}  // namespace Orvi
