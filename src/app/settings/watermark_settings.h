#pragma once

#include <QDialog>
#include <filesystem>
#include <memory>

#include "core/settings.h"

namespace Ui {
class WatermarkSettings;
}

class WatermarkSettings : public QDialog {
  Q_OBJECT

 public:
  // When the user saves, `settings` change, and their file in `folder`.
  WatermarkSettings(Settings& settings, std::filesystem::path folder, QWidget* parent = nullptr);
  ~WatermarkSettings() override;

  void accept() override;

 private slots:
  void ShowMarks();

 private:
  Settings Entered() const;
  void ShowOwnSize();

  Settings& settings_;
  const std::filesystem::path folder_;
  const std::unique_ptr<Ui::WatermarkSettings> ui_;
};
