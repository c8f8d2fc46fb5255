#pragma once

#include <algorithm>
#include <deque>
#include <functional>
#include <future>
#include <thread>
#include <utility>

#include "core/pictures.h"

// Finishes pictures on all cores and hands them on in the order in which they came.
class Finishers {
 public:
  using Done = std::function<void(size_t, const FinishedPicture&)>;
  explicit Finishers(Done done) : done_(std::move(done)) {}

  void Add(size_t i, std::function<FinishedPicture()> work) {
    if (working_.size() >= most_) HandOn();
    working_.emplace_back(i, std::async(std::launch::async, std::move(work)));
    while (!working_.empty() && IsReady()) HandOn();
  }
  void Finish() {
    while (!working_.empty()) HandOn();
  }

 private:
  bool IsReady() const {
    return working_.front().second.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
  }
  void HandOn() {
    auto [i, picture] = std::move(working_.front());
    working_.pop_front();
    done_(i, picture.get());
  }

  const Done done_;
  const size_t most_ = std::max(1U, std::thread::hardware_concurrency());
  std::deque<std::pair<size_t, std::future<FinishedPicture>>> working_;
};
