/*
 * Pairs a text with the kind of thing it names and compares, copies and converts the pair.
 * Assignment goes through the virtual set, so an override of set also sees assignments.
 */
#include "core/base/FileSpecifier.h"

#include <cstring>

namespace Orvi {

FileSpecifier::FileSpecifier() = default;

FileSpecifier::FileSpecifier(StringBuffer const& text, Type type)
    : text_(text), type_(type) {}

FileSpecifier::FileSpecifier(FileSpecifier const& other) = default;

FileSpecifier::~FileSpecifier() = default;

FileSpecifier::Type FileSpecifier::type() const { return type_; }

StringBuffer const& FileSpecifier::string() const { return text_; }

FileSpecifier& FileSpecifier::operator=(FileSpecifier const& other) {
  set(other.text_, other.type_);
  return *this;
}

bool FileSpecifier::operator==(FileSpecifier const& other) const {
  // Unlike two texts, two empty specifiers are equal.
  int const numBytes = text_.numDataBytes();
  // The text types must agree before bytes are compared, since equal bytes may stand for different
  // text in another encoding. The size test keeps memcmp within both texts, and with no bytes it
  // isn't called.
  return type_ == other.type_ && text_.type() == other.text_.type() &&
         numBytes == other.text_.numDataBytes() &&
         (numBytes == 0 || std::memcmp(text_.data(), other.text_.data(), numBytes) == 0);
}

bool FileSpecifier::operator!=(FileSpecifier const& other) const {
  return !(*this == other);
}

void FileSpecifier::set(StringBuffer const& text, Type type) {
  text_ = text;
  type_ = type;
}

FileSpecifier FileSpecifier::forPath(std::string_view path) {
  return FileSpecifier(StringBuffer::fromUtf8(path), Path);
}

std::string FileSpecifier::path() const { return type_ == Path ? text_.toUtf8() : ""; }

}  // namespace Orvi
