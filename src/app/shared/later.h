#pragma once

#include <QTimer>
#include <functional>

// Something that is done shortly after it was asked for, so that many changes at once cost little.
class Later {
 public:
  explicit Later(std::function<void()> work) : work_(std::move(work)) {
    timer_.setSingleShot(true);
    timer_.setInterval(300);
    timer_.callOnTimeout(work_);
  }
  void Soon() {
    if (!timer_.isActive()) timer_.start();
  }
  // At once, if it is still to be done.
  void Now() {
    if (!timer_.isActive()) return;
    timer_.stop();
    work_();
  }

 private:
  const std::function<void()> work_;
  QTimer timer_;
};
