#pragma once

#include "core/pipeline/ImageFilter.h"

namespace OrviFilters {

/// What the filters of this library share: they count their rows, and one that was never
/// started is not valid, has no rows and clears the buffer it is given.
///
/// A filter connects its inputs in its constructor and calls start() if it can work with
/// them. What it has connected it owns, valid or not.
class RowFilter : public Orvi::ImageFilter {
 public:
  /// After the last row the buffer is left alone.
  void getNextRow(Orvi::DataBuffer& row) override;
  int rowsRemaining() override;
  bool isValid() const override;

 protected:
  RowFilter() = default;

  /// Connects the input as it is if its model is accepted. Else it stays the caller's.
  bool connectIf(Orvi::RowProviderInterface* input,
                 bool (*accepts)(Orvi::DataModel const&));
  /// Throws "No valid inputs" when there is no conversion: the input stays the caller's.
  void connectOrThrow(Orvi::RowProviderInterface* input, Orvi::DataModel const& wanted);

  /// The output has the size, and the rows, that all inputs have.
  void start(Orvi::DataModel const& output);
  /// The same with the model of the first input.
  void start();
  /// For a size that doesn't depend on the inputs.
  void start(Orvi::Size size, Orvi::DataModel const& output);
  /// In place of start(): the filter tells its size and model, but is not valid.
  void refuse(Orvi::DataModel const& output);

  /// Of the first input.
  Orvi::DataModel const& inputModel() const;
  int width() const { return width_; }
  int rowsDone() const { return rowsDone_; }

 private:
  virtual void makeRow(Orvi::DataBuffer& row) = 0;

  Orvi::Size commonSize() const;

  int width_ = 0;
  int numRows_ = 0;
  int rowsDone_ = 0;
  bool started_ = false;
};

}  // namespace OrviFilters
