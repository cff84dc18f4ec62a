/*
 * Answers a codec's requests for further files from a map that the test fills, without a look at
 * the disk.
 */
#pragma once

#include <filesystem>
#include <map>
#include <string>

#include "core/codec/FindFileInterface.h"
#include "tests/support/TemporaryFolder.h"

namespace testsupport {

/// Knows files by the name or the extension that it is asked for.
struct TableFinder : Orvi::FindFileInterface {
  // Takes the full wanted name as the key, so names and extensions share one table.
  bool findReferencedFile(Orvi::ImageFormatCodec const& codec,
                          Orvi::FileSpecifier const& known,
                          Orvi::FileSpecifier const& wanted,
                          Orvi::FileSpecifier& found) override {
    return findFile(codec, known, wanted.string(), found);
  }
  bool findFile(Orvi::ImageFormatCodec const&, Orvi::FileSpecifier const&,
                Orvi::StringBuffer const& extension,
                Orvi::FileSpecifier& found) override {
    // Keys match exactly, case included. Without a match `found` stays as it was.
    auto const file = files.find(extension.toUtf8());
    if (file != files.end()) found = specifier(file->second);
    return file != files.end();
  }

  std::map<std::string, std::filesystem::path> files;
};

}  // namespace testsupport
