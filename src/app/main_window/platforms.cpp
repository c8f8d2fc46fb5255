#include "app/main_window/platforms.h"

#include <QFile>
#include <QTextStream>

#include "core/address.h"
#include "ui_platforms.h"

namespace {

// Each line is a name and, of a shop, the beginning of its items' links.
QString Platforms() {
  QFile file(":/platforms.txt");
  file.open(QIODevice::ReadOnly);
  QTextStream in(&file);
  QString text;
  int number = 0;
  for (QString line; in.readLineInto(&line);) {
    const auto name = line.section(' ', 0, 0);
    const auto link = line.section(' ', 1).toStdString();
    text += QString("%1、%2 %3\n").arg(++number).arg(name, QString::fromStdString(HostOf(link)));
  }
  return text;
}

}  // namespace

void ShowPlatforms(QWidget* parent) {
  auto* dialog = new QDialog(parent);
  dialog->setAttribute(Qt::WA_DeleteOnClose);
  Ui::Platforms ui;
  ui.setupUi(dialog);
  ui.list->setPlainText(Platforms());
  dialog->open();
}
