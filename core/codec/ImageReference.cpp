/*
 * Packs file names, each with a frame number, into the XML text of one FileSpecifier and takes
 * them out again. Nothing is kept between calls: the text is parsed whenever it is needed, and
 * adding a file writes the whole text anew.
 */
#include "core/codec/ImageReference.h"

#include <iterator>
#include <pugixml.hpp>
#include <sstream>
#include <string>

using Orvi::FileSpecifier;
using Orvi::StringBuffer;

namespace {

/// The image element of a reference's text; none when there is no such text.
pugi::xml_node parseImage(pugi::xml_document& document, FileSpecifier const& reference) {
  // Text that doesn't parse gives a null node, on which further pugixml lookups yield null nodes
  // too, so callers can walk on unchecked. The node points into `document`, which must outlive it.
  if (!document.load_string(reference.string().toUtf8().c_str())) return {};
  return document.document_element().child("image");
}

}  // namespace

int numComponentsInReference(FileSpecifier const& reference) {
  if (reference.string().isZero()) return 0;
  if (reference.type() != FileSpecifier::ImageReference) return 1;
  pugi::xml_document document;
  auto const components = parseImage(document, reference).children("component");
  return static_cast<int>(std::distance(components.begin(), components.end()));
}

bool extractFileReference(FileSpecifier const& reference, int component,
                          FileSpecifier& file, int& frame) {
  if (reference.type() != FileSpecifier::ImageReference || component < 0) return false;
  pugi::xml_document document;
  // Component 2 takes two steps from the first. Running past the last one leaves a null node,
  // which the check of `named` turns into false.
  auto node = parseImage(document, reference).child("component");
  while (node && component-- > 0) node = node.next_sibling("component");
  auto const named = node.child("data").child("file");
  if (!named) return false;
  frame = 0;
  auto const path = named.attribute("path");
  if (!path) return false;
  file.set(StringBuffer::fromWide(StringBuffer::fromUtf8(path.value()).toWide()),
           FileSpecifier::Path);
  // A missing attribute reads as frame 0.
  frame = named.attribute("frame").as_int();
  return true;
}

void addFileReference(FileSpecifier const& file, int frame, FileSpecifier& reference) {
  constexpr std::size_t shortestText = 8;
  pugi::xml_document document;
  pugi::xml_node image;
  // Text under 8 bytes, the empty one included, is replaced by a new tree. Longer text without an
  // image element stays as it was.
  if (reference.string().toUtf8().size() < shortestText) {
    auto storage = document.append_child("storage");
    storage.append_attribute("version") = "1.00";
    image = storage.append_child("image");
  } else {
    image = parseImage(document, reference);
    if (!image) return;
  }
  auto named = image.append_child("component").append_child("data").append_child("file");
  named.append_attribute("path") = file.string().toUtf8().c_str();
  named.append_attribute("frame") = frame;
  std::ostringstream text;
  document.save(text, "", pugi::format_raw | pugi::format_no_declaration);
  reference.set(StringBuffer::fromUtf8(text.str()), FileSpecifier::ImageReference);
}
