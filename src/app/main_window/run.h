#pragma once

#include <QObject>
#include <atomic>
#include <filesystem>
#include <string>
#include <thread>
#include <vector>

#include "app/shared/makes_web.h"
#include "core/settings.h"

// Downloads a list, line by line, on a thread of its own.
class DownloadRun : public QObject {
  Q_OBJECT

 public:
  struct Order {
    std::vector<std::string> lines;
    Settings settings;
    // The run's own web. It gives up what it does when the run is stopped.
    MakesWeb web;
    std::filesystem::path history;
    // Says where the run's folder is until the run ends. After a killed one it is still there.
    std::filesystem::path place;
  };

  explicit DownloadRun(Order order) : order_(std::move(order)), pause_(order_.settings.pause) {}
  ~DownloadRun() override = default;  // waits until the worker has stopped

  void Start();
  void Stop() { worker_.request_stop(); }
  void SetPause(int milliseconds) { pause_ = milliseconds; }

 signals:
  void Status(const QString& text);
  void Counter(const QString& text);
  void Percent(int percent);
  void Began(const QString& line);
  void Finished(const QString& line);
  void Failed(const QString& line, const QString& why);
  // The last signal. Trouble: why the run couldn't go on.
  void Ended(bool stopped, const QString& trouble);

 private:
  class Worker;

  const Order order_;
  std::atomic<int> pause_;
  std::jthread worker_;
};
