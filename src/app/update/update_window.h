#pragma once

#include <QDialog>
#include <filesystem>
#include <functional>
#include <memory>
#include <thread>

#include "app/shared/makes_web.h"
#include "app/update/update.h"
#include "core/settings.h"

namespace Ui {
class UpdateWindow;
}

// Shows what is new, and installs it beside the program.
class UpdateWindow : public QDialog {
  Q_OBJECT

 public:
  struct Outside {
    const Settings& settings;
    MakesWeb web;
    std::string version, key;  // of this program, and of those who sign new ones
    std::filesystem::path folder;
  };

  explicit UpdateWindow(Outside outside, QWidget* parent = nullptr);
  ~UpdateWindow() override;

  void Check();         // for the user who asks
  void CheckAtStart();  // as the settings say

 signals:
  // The user goes on without this program: with a new version or, without one, on a web page.
  void Replaced(const QString& program);

  void Downloaded(int percent);
  void Installed(const QString& trouble);

 private:
  bool HasNews() const;
  void Find(const std::function<void()>& then);
  void ShowRelease();
  void StartInstall();
  void EndInstall(const QString& trouble);
  void PutOff();
  void OpenWebPage();

  const Outside outside_;
  const std::unique_ptr<Ui::UpdateWindow> ui_;
  QDialog progress_;
  Release release_;
  std::jthread worker_;
};

// Opens a program. `then` is called when it still runs after a moment, else the user is told.
void OpenProgram(const QString& program, QWidget* parent, const std::function<void()>& then);
