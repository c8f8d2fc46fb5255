#pragma once

#include <QObject>

// Leaves out what hands do by accident, in all windows: the wheel over a control that only lies in
// its way, the second half of a double click on a button, and clicks on tips that lie over one.
class SteadyHand : public QObject {
 public:
  using QObject::QObject;

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;
};
