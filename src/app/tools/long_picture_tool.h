#pragma once

#include <QMainWindow>
#include <functional>
#include <memory>
#include <optional>
#include <thread>
#include <vector>

#include "app/tools/long_picture.h"
#include "core/settings.h"

namespace Ui {
class LongPictureTool;
}

// Joins the user's pictures into a long one and saves it in slices.
class LongPictureTool : public QMainWindow {
  Q_OBJECT

 public:
  // `settings` follow what the user enters. `keep` is called then.
  LongPictureTool(Settings& settings, std::function<void()> keep, QWidget* parent = nullptr);
  ~LongPictureTool() override;

  void Add(const QStringList& files);

 protected:
  void showEvent(QShowEvent* event) override;
  void changeEvent(QEvent* event) override;
  void closeEvent(QCloseEvent* event) override;
  bool eventFilter(QObject* list, QEvent* event) override;

 private slots:
  void OptionChanged();

 private:
  void ShowPreset();
  void ShowCanvas();
  void ConnectList();
  int SelectedRow() const;  // -1: none
  void ShowPieces(int selected);
  std::optional<Piece> NewPiece(const QString& file) const;
  void ChooseFiles();
  void ReplaceFile();
  void RemoveSelected();
  void Move(int step);
  void EditSelected();

  void ChooseFolder();
  void Save();
  void SaveEnded();
  void Saved(const std::vector<std::string>& unreadable);
  void NotSaved(const std::string& why);

  Settings& settings_;
  const std::function<void()> keep_;
  const std::unique_ptr<Ui::LongPictureTool> ui_;
  std::vector<Piece> pieces_;
  QString last_folder_;
  std::jthread saving_;
};
