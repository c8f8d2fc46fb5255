#include "app/shared/ask.h"

#include <QApplication>
#include <QFileDialog>
#include <QGridLayout>

#include "app/shared/text.h"
#include "core/encoding.h"
#include "core/files.h"

QMessageBox* MessageBox(QWidget* parent, const QString& text,
                        QMessageBox::StandardButtons buttons) {
  constexpr int kIcon = 48, kTextColumn = 2, kTitleWidth = 260;
  auto* box = new QMessageBox(QMessageBox::NoIcon, "Orbenza提醒您：", text, buttons, parent);
  box->setAttribute(Qt::WA_DeleteOnClose);
  box->setIconPixmap(QApplication::windowIcon().pixmap(kIcon));
  // The title has room, too, however short the text is.
  if (auto* grid = qobject_cast<QGridLayout*>(box->layout()))
    grid->setColumnMinimumWidth(kTextColumn, kTitleWidth);
  return box;
}

void Tell(QWidget* parent, const QString& text) {
  MessageBox(parent, text, QMessageBox::Ok)->open();
}

void Ask(QWidget* parent, const QString& question, const std::function<void()>& when_yes) {
  auto* box = MessageBox(parent, question, QMessageBox::Yes | QMessageBox::No);
  QObject::connect(box, &QMessageBox::finished, parent, [when_yes](int button) {
    if (button == QMessageBox::Yes) when_yes();
  });
  box->open();
}

void SaveLines(QWidget* parent, const QString& title, const std::string& lines,
               const std::function<void()>& then) {
  auto* dialog = new QFileDialog(parent, title, {}, "文本文档 (*.txt)");
  dialog->setAttribute(Qt::WA_DeleteOnClose);
  dialog->setAcceptMode(QFileDialog::AcceptSave);
  dialog->setDefaultSuffix("txt");
  QObject::connect(dialog, &QFileDialog::fileSelected, parent, [=](const QString& file) {
    try {
      WriteWholeFile(file.toStdString(), Utf8BytesToGbk(lines));
    } catch (const std::filesystem::filesystem_error& error) {
      return Tell(parent, Text(NotWritten(error)));
    }
    then();
  });
  dialog->open();
}
