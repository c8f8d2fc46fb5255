#pragma once

#include <QTimer>
#include <filesystem>
#include <functional>

#include "app/shared/text.h"
#include "core/files.h"

// A file that is written shortly after somebody asked for it, so that many changes at once cost
// little.
class Later {
 public:
  // `tell` hears why it couldn't be written. Then it is still to be done.
  Later(std::function<void()> write, std::function<void(const QString& why)> tell)
      : write_(std::move(write)), tell_(std::move(tell)) {
    timer_.setSingleShot(true);
    timer_.setInterval(300);
    timer_.callOnTimeout([this] { Now(); });
  }
  void Soon() {
    is_due_ = true;
    if (!timer_.isActive()) timer_.start();
  }
  // At once, if it is still to be done.
  void Now() try {
    timer_.stop();
    if (is_due_) write_();
    is_due_ = false;
  } catch (const std::filesystem::filesystem_error& error) {
    tell_(Text(NotWritten(error)));
  }

 private:
  const std::function<void()> write_;
  const std::function<void(const QString&)> tell_;
  QTimer timer_;
  bool is_due_ = false;
};
