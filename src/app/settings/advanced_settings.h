#pragma once

#include <QDialog>
#include <filesystem>
#include <memory>

#include "core/settings.h"

namespace Ui {
class AdvancedSettings;
}

// The options that the main window doesn't show.
class AdvancedSettings : public QDialog {
  Q_OBJECT

 public:
  // When the user saves, `settings` change, and their file in `folder`.
  AdvancedSettings(Settings& settings, std::filesystem::path folder, QWidget* parent = nullptr);
  ~AdvancedSettings() override;

  void accept() override;

 private:
  Q_SLOT void ShowNames();
  Settings Entered() const;
  void ConnectFolderTitle();
  void ConnectPictureTitle();
  void TickWords();
  void PutWord(const QString& word, bool in);
  void ShowHistory();

  Settings& settings_;
  const std::filesystem::path folder_;
  const std::unique_ptr<Ui::AdvancedSettings> ui_;
};
