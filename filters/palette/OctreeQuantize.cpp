/*
 * Builds a tree of colours pixel by pixel, and keeps its leaves within the limit while it reads.
 * insert adds a colour to the sums of every node on its path, so a node can become a leaf without
 * a look at its children. reduce does that to the rarest fork of the deepest level that has one,
 * and lowers leafLevel_, where all walks end. When the rows are read, fillPalette numbers the
 * ends, and quantizeColor walks the same way down to them.
 */
#include "filters/palette/OctreeQuantize.h"

#include <algorithm>
#include <cstdint>

#include "filters/palette/ReadColors.h"

namespace OrviFilters {

using namespace Orvi;

struct OctreeNode {
  OctreeNode(int newLevel, bool newLeaf) : level(newLevel), leaf(newLeaf) {}

  int childIndex(RgbColor color) const {
    // Takes bit 7 - level of each byte, so the level must be below 8. The lowest byte weighs 4,
    // the next 2, the third 1: at level 0, 0x8080 gives 6.
    std::uint32_t const bits = color >> (7 - level);
    return int((bits & 1) << 2 | (bits >> 7 & 2) | (bits >> 16 & 1));
  }

  int countLeaves() const {
    int leaves = leaf;
    for (auto const& child : children)
      if (child) leaves += child->countLeaves();
    return leaves;
  }

  int level;
  bool leaf;
  std::uint8_t paletteIndex = 0;
  int numChildren = 0;
  std::uint64_t count = 0;
  std::array<std::uint64_t, 3> sums{};
  std::array<std::unique_ptr<OctreeNode>, 8> children;
};

OctreeQuantize::OctreeQuantize(RowProviderInterface* provider, int maxColors)
    : root_(std::make_unique<OctreeNode>(0, false)) {
  if (maxColors < 3 || maxColors > ColorList::capacity) maxColors = ColorList::capacity;
  readColors(provider, [&](std::span<RgbColor const> row) {
    for (RgbColor const color : row) {
      insert(color);
      // A colour adds at most one leaf and a reduction removes at least one, so one call is
      // enough.
      if (numLeaves_ > maxColors) reduce();
    }
  });
  // These point into the tree, which deleteTree can free.
  reducible_ = {};
  fillPalette(*root_);
}

// Defined here because unique_ptr needs the complete OctreeNode to delete it.
OctreeQuantize::~OctreeQuantize() = default;

unsigned char OctreeQuantize::quantizeColor(RgbColor color) const {
  OctreeNode const* node = root_.get();
  while (node && !endsWalk(*node)) node = node->children[node->childIndex(color)].get();
  return node ? node->paletteIndex : 255;
}

int OctreeQuantize::numColors() const { return palette_.size(); }

void OctreeQuantize::getColors(RgbColor* colors) const {
  std::copy_n(palette_.data(), palette_.size(), colors);
}

void OctreeQuantize::deleteTree() { root_.reset(); }

bool OctreeQuantize::endsWalk(OctreeNode const& node) const {
  // Once leafLevel_ has dropped, a node at that level can still have a child and no leaf mark,
  // hence the second test.
  return node.leaf || node.level >= leafLevel_;
}

void OctreeQuantize::insert(RgbColor color) {
  for (OctreeNode* node = root_.get();;) {
    ++node->count;
    for (int channel = 0; channel < 3; ++channel)
      node->sums[channel] += color.byte(channel);
    if (endsWalk(*node)) return;
    int const index = node->childIndex(color);
    if (!node->children[index]) addChild(*node, index);
    node = node->children[index].get();
  }
}

void OctreeQuantize::addChild(OctreeNode& node, int index) {
  bool const leaf = node.level + 1 >= leafLevel_;
  node.children[index] = std::make_unique<OctreeNode>(node.level + 1, leaf);
  numLeaves_ += leaf;
  // Listed once, at its second child, since joining a node with a single branch may save no leaf.
  if (++node.numChildren == 2) reducible_[node.level].push_back(&node);
}

void OctreeQuantize::reduce() {
  // Several leaves have a fork above them. Below the deepest no node is listed, so the
  // lists lose none with its children.
  int level = leafLevel_ - 1;
  while (reducible_[level].empty()) --level;
  std::vector<OctreeNode*>& nodes = reducible_[level];
  // Searches backwards, so that of equally rare nodes the one listed last is joined.
  auto const rarest = std::min_element(
      nodes.rbegin(), nodes.rend(),
      [](OctreeNode const* a, OctreeNode const* b) { return a->count < b->count; });
  OctreeNode& node = **rarest;
  nodes.erase(std::prev(rarest.base()));

  // Counted while the children still exist. A fork with 3 leaves becomes one leaf, so 2 are taken
  // off.
  numLeaves_ -= node.countLeaves() - 1;
  node.children = {};
  node.leaf = true;
  leafLevel_ = level + 1;
}

void OctreeQuantize::fillPalette(OctreeNode& node) {
  if (endsWalk(node)) {
    auto const meanOf = [&](int channel) {
      // Rounds down. The count isn't 0, since nodes are made only on the path of a colour.
      return std::uint8_t(node.sums[channel] / node.count);
    };
    node.paletteIndex = std::uint8_t(palette_.size());
    palette_.append({meanOf(0), meanOf(1), meanOf(2)});
    return;
  }
  for (auto const& child : node.children)
    if (child) fillPalette(*child);
}

}  // namespace OrviFilters
