#pragma once

#include <QWidget>
#include <filesystem>

// The program's hold on the folder with the user's files. Two programs in one folder would
// overwrite each other's list, so a later start only calls the window that is there.
class OnlyStart {
 public:
  // `wait`: until an earlier program has left.
  OnlyStart(const std::filesystem::path& folder, bool wait);
  ~OnlyStart();
  OnlyStart(const OnlyStart&) = delete;
  OnlyStart& operator=(const OnlyStart&) = delete;

  bool IsFirst() const { return first_; }
  void ShowWhenCalled(QWidget* window);

 private:
  int pipe_;
  bool first_;
};
