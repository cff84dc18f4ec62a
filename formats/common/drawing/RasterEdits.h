/*
 * Offers the edits stored in a drawing file as properties, with one class for each shape.
 * `RasterEdits` takes the records of `readEditRecords` and has `editOf` choose the class by shape;
 * that class then picks its geometry out of the record's values. Clients can also build an edit
 * from an operation alone and set the geometry afterwards. `Tag` gives all of them the ids and
 * texts of their file family.
 */
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "core/property/FormatCodecInclusivePropertySetInterface.h"
#include "formats/common/drawing/DrawingProperties.h"
#include "formats/common/drawing/EditRecord.h"

namespace Drawing {

/// A shape that a client may apply to the raster; the library never does.
template <typename Tag>
class RasterEdit : public Orvi::FormatCodecPropertyInterface,
                   public Tag,
                   public EditKinds {
 public:
  // The shape settles the id, and the id the name and description. The operation has no part in
  // either.
  RasterEdit(RasterOp operation, EditShape shape)
      : Tag(idOf(shape)), operation_(operation), shape_(shape) {
    auto const facts = factsOf(Tag::nameText(idOf(shape)));
    name_ = CodecSupport::codecText(facts.nameText);
    description_ = CodecSupport::codecText(facts.descriptionText);
    usage_ = facts.usage;
    level_ = Tag::editLevel;
  }

  RasterOp operation() const { return operation_; }
  EditShape shape() const { return shape_; }

 private:
  // The ids of a `Tag` must follow the order of `EditShape` without gaps: Rectangle gets
  // `firstEdit`, Donut `firstEdit` + 3. It is static because the `Tag` base needs its result
  // before this object is built.
  static auto idOf(EditShape shape) {
    return static_cast<typename Tag::Id>(int{Tag::firstEdit} + shape);
  }

  RasterOp operation_;
  EditShape shape_;
};

// Keeps four edges, all 0 until set when it is built from an operation alone.
template <typename Tag>
class RectangleEdit : public RasterEdit<Tag> {
 public:
  explicit RectangleEdit(EditKinds::RasterOp operation)
      : RasterEdit<Tag>(operation, EditKinds::Rectangle) {}
  explicit RectangleEdit(EditRecord const& record) : RectangleEdit(record.operation) {
    Orvi::Point2d const first = record.point(0), second = record.point(1);
    // The first corner gives left and bottom, the second right and top: (1, 2) and (5, 8) become
    // left 1, top 8, right 5, bottom 2. The corners aren't sorted, so a file with them the other
    // way round gives a left beyond the right.
    setRectangle(first.x, second.y, second.x, first.y);
  }

  // Each concrete shape makes its copy as its own class, so that the geometry comes along and
  // casts still work on the copy. The caller owns it.
  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new RectangleEdit(*this);
  }
  void setRectangle(double left, double top, double right, double bottom) {
    edges_ = {left, top, right, bottom};
  }
  void getRectangle(double& left, double& top, double& right, double& bottom) const {
    left = edges_[0];
    top = edges_[1];
    right = edges_[2];
    bottom = edges_[3];
  }

 private:
  std::array<double, 4> edges_{};
};

// Has no points when built from an operation alone, until `setPoints` succeeds.
template <typename Tag>
class PolygonEdit : public RasterEdit<Tag> {
 public:
  explicit PolygonEdit(EditKinds::RasterOp operation)
      : RasterEdit<Tag>(operation, EditKinds::Polygon) {}
  explicit PolygonEdit(EditRecord const& record) : PolygonEdit(record.operation) {
    // Relies on `numPoints` being at most `mostPoints`, which `readEditRecords` ensures for
    // polygons: point 9 uses values 18 and 19, the last ones.
    for (int i = 0; i < record.numPoints; ++i) points_.push_back(record.point(i));
  }

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new PolygonEdit(*this);
  }
  /// Takes from 1 to `mostPoints`.
  bool setPoints(int count, Orvi::Point2d const* points) {
    // A refusal keeps the points set before.
    if (!points || count < 1 || count > EditKinds::mostPoints) return false;
    points_.assign(points, points + count);
    return true;
  }
  int numPoints() const { return static_cast<int>(points_.size()); }
  bool getPoint(int index, Orvi::Point2d& point) const {
    // On false, `point` is left untouched.
    if (index < 0 || index >= numPoints()) return false;
    point = points_[index];
    return true;
  }

 private:
  std::vector<Orvi::Point2d> points_;
};

// A donut is no circle, nor an arc a donut: clients tell them apart by casts.

template <typename Tag>
class CenteredEdit : public RasterEdit<Tag> {
 public:
  void setCenter(Orvi::Point2d const& center) { center_ = center; }
  void getCenter(Orvi::Point2d& center) const { center = center_; }

 protected:
  using RasterEdit<Tag>::RasterEdit;
  // Takes the shape from the record, and with it the id, so the record must be of the class being
  // built; the switch in `editOf` sees to that. The centre is in values 0 and 1.
  explicit CenteredEdit(EditRecord const& record)
      : RasterEdit<Tag>(record.operation, record.shape), center_(record.point(0)) {}

 private:
  Orvi::Point2d center_;
};

// What donuts and arcs share. The radii are kept as given, with no check that the inner one is the
// smaller.
template <typename Tag>
class RingEdit : public CenteredEdit<Tag> {
 public:
  void setOuterRadius(double const& radius) { outerRadius_ = radius; }
  double outerRadius() const { return outerRadius_; }
  void setInnerRadius(double const& radius) { innerRadius_ = radius; }
  double innerRadius() const { return innerRadius_; }

 protected:
  using CenteredEdit<Tag>::CenteredEdit;
  explicit RingEdit(EditRecord const& record)
      : CenteredEdit<Tag>(record),
        outerRadius_(record.values[2]),
        innerRadius_(record.values[3]) {}

 private:
  double outerRadius_ = 0;
  double innerRadius_ = 0;
};

template <typename Tag>
class CircleEdit : public CenteredEdit<Tag> {
 public:
  explicit CircleEdit(EditKinds::RasterOp operation)
      : CenteredEdit<Tag>(operation, EditKinds::Circle) {}
  explicit CircleEdit(EditRecord const& record)
      : CenteredEdit<Tag>(record), radius_(record.values[2]) {}

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new CircleEdit(*this);
  }
  void setRadius(double const& radius) { radius_ = radius; }
  double radius() const { return radius_; }

 private:
  double radius_ = 0;
};

template <typename Tag>
class DonutEdit : public RingEdit<Tag> {
 public:
  explicit DonutEdit(EditKinds::RasterOp operation)
      : RingEdit<Tag>(operation, EditKinds::Donut) {}
  explicit DonutEdit(EditRecord const& record) : RingEdit<Tag>(record) {}

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new DonutEdit(*this);
  }
};

// A ring with two angles, which follow the radii in the record and are passed on in the file's
// unit.
template <typename Tag>
class ArcEdit : public RingEdit<Tag> {
 public:
  explicit ArcEdit(EditKinds::RasterOp operation)
      : RingEdit<Tag>(operation, EditKinds::Arc) {}
  explicit ArcEdit(EditRecord const& record)
      : RingEdit<Tag>(record),
        startAngle_(record.values[4]),
        endAngle_(record.values[5]) {}

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new ArcEdit(*this);
  }
  void setStartAngle(double const& angle) { startAngle_ = angle; }
  double startAngle() const { return startAngle_; }
  void setEndAngle(double const& angle) { endAngle_ = angle; }
  double endAngle() const { return endAngle_; }

 private:
  double startAngle_ = 0;
  double endAngle_ = 0;
};

template <typename Tag>
class RasterEdits
    : public CodecSupport::CodecProperty<
          RasterEdits<Tag>, Orvi::FormatCodecInclusivePropertySetInterface, Tag> {
 public:
  // Without records this is an empty set, to which a client can append edits.
  explicit RasterEdits(std::vector<EditRecord> const& records = {})
      : RasterEdits::CodecProperty(factsOf(Tag::nameText(Tag::rasterEdits)),
                                   Tag(Tag::rasterEdits)) {
    // The edits keep the order of the records. Each one made here is destroyed at the end of its
    // statement.
    for (EditRecord const& record : records) this->appendProperty(editOf(record).get());
  }

 private:
  static CodecSupport::Property editOf(EditRecord const& record) {
    // Must cover each `EditShape`: a new one without a case would put a null into the set.
    // `recordAt` lets through no code beyond Arc, so records read from a file find their case.
    switch (record.shape) {
      case EditKinds::Rectangle:
        return std::make_unique<RectangleEdit<Tag>>(record);
      case EditKinds::Polygon:
        return std::make_unique<PolygonEdit<Tag>>(record);
      case EditKinds::Circle:
        return std::make_unique<CircleEdit<Tag>>(record);
      case EditKinds::Donut:
        return std::make_unique<DonutEdit<Tag>>(record);
      case EditKinds::Arc:
        return std::make_unique<ArcEdit<Tag>>(record);
    }
    return nullptr;
  }
};

}  // namespace Drawing
