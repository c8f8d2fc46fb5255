// For tests of windows whose workers take their time.
#pragma once

#include <QCoreApplication>
#include <QElapsedTimer>
#include <functional>

#include "core/stop.h"
#include "core/web.h"

// Never answers. Whoever waits for it waits until the worker is stopped.
class SilentShop : public Web {
 public:
  explicit SilentShop(std::stop_token stop) : stop_(std::move(stop)) {}
  void FetchAll(const std::vector<Request>&, const Taker&) override { Hang(); }
  std::string BrowserPage(const BrowserTask&) override {
    Hang();
    return {};
  }

 private:
  void Hang() const { Pause(stop_, std::chrono::seconds(30)); }
  const std::stop_token stop_;
};

inline bool WaitFor(const std::function<bool()>& condition, int milliseconds = 20000) {
  QElapsedTimer timer;
  timer.start();
  while (!condition() && timer.elapsed() < milliseconds)
    QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents | QEventLoop::AllEvents, 20);
  return condition();
}
