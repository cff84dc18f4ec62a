#pragma once

#include <array>
#include <memory>
#include <vector>

#include "core/pipeline/RowProviderInterface.h"
#include "filters/common/ColorList.h"
#include "filters/palette/QuantizeColorInterface.h"

namespace OrviFilters {

struct OctreeNode;

/// Chooses a palette by sorting colours into a tree, a bit of each channel a level, and
/// joining the rarest branches whenever there are too many leaves.
class OctreeQuantize : public QuantizeColorInterface {
 public:
  /// Reads all rows and deletes the provider. Rows that don't convert to 8-bit RGB have
  /// no colours. Less than 3 colours, or more than 256, mean 256. Made for 8 and more:
  /// with fewer, all eight branches of a fork can become a single colour.
  OctreeQuantize(Orvi::RowProviderInterface* provider, int maxColors);
  ~OctreeQuantize() override;

  /// 255 for colours that leave the tree.
  unsigned char quantizeColor(Orvi::RgbColor color) const override;

  int numColors() const;
  void getColors(Orvi::RgbColor* colors) const;
  /// The palette stays; every colour then leaves the tree.
  void deleteTree();

 private:
  static constexpr int depth = 8;

  bool endsWalk(OctreeNode const& node) const;
  void insert(Orvi::RgbColor color);
  void addChild(OctreeNode& node, int index);
  void reduce();
  void fillPalette(OctreeNode& node);

  std::unique_ptr<OctreeNode> root_;
  /// For each level the nodes with several children, in the order they became so.
  std::array<std::vector<OctreeNode*>, depth> reducible_;
  int leafLevel_ = depth;
  int numLeaves_ = 0;
  ColorList palette_;
};

}  // namespace OrviFilters
