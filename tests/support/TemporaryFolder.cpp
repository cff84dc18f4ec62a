/*
 * Gives tests scratch files on disk. A TemporaryFolder makes a unique directory and deletes it
 * when destroyed, so it must outlive every use of the paths built from it. The free functions
 * write, lengthen and read files by path, and turn a path into the library's specifier.
 */
#include "tests/support/TemporaryFolder.h"

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <stdexcept>

namespace testsupport {

Orvi::FileSpecifier specifier(std::filesystem::path const& path) {
  std::string const text = path.string();
  // The length counts the terminating null of c_str(), so "ab" passes 3 bytes.
  return Orvi::FileSpecifier(
      Orvi::StringBuffer(static_cast<int>(text.size() + 1),
                         reinterpret_cast<unsigned char const*>(text.c_str()),
                         Orvi::StringBuffer::CharacterType(1)),
      Orvi::FileSpecifier::Type(0));
}

void writeFile(std::filesystem::path const& path, std::span<std::uint8_t const> bytes) {
  std::ofstream file(path, std::ios::binary);
  file.write(reinterpret_cast<char const*>(bytes.data()),
             static_cast<std::streamsize>(bytes.size()));
  // A failed open or write leaves the stream in a failed state, so this one check after flushing
  // reports both.
  if (!file.flush()) throw std::runtime_error("cannot write " + path.string());
}

void writeFile(std::filesystem::path const& path, std::string_view text) {
  writeFile(path,
            std::span(reinterpret_cast<std::uint8_t const*>(text.data()), text.size()));
}

void extendFile(std::filesystem::path const& path, std::int64_t size,
                std::string_view last) {
  // The file must already exist, and size must be at least last.size(). For size 100 and a 4-byte
  // tail, this resizes to 96 and the append ends at 100.
  std::filesystem::resize_file(path, size - last.size());
  // Without app, opening would truncate the file.
  std::ofstream(path, std::ios::app | std::ios::binary) << last;
}

std::vector<std::uint8_t> readFile(std::filesystem::path const& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) throw std::runtime_error("cannot read " + path.string());
  return {std::istreambuf_iterator<char>(file), {}};
}

TemporaryFolder::TemporaryFolder() {
  std::string model = std::filesystem::temp_directory_path() / "orvi-test-XXXXXX";
  // mkdtemp replaces the X's in place, so model holds the real name only afterwards.
  if (!mkdtemp(model.data())) throw std::runtime_error("cannot create " + model);
  path_ = model;
}

TemporaryFolder::~TemporaryFolder() {
  // The error_code overload reports failures here instead of throwing filesystem_error out of a
  // destructor, which would terminate the program.
  std::error_code ignored;
  std::filesystem::remove_all(path_, ignored);
}

}  // namespace testsupport
