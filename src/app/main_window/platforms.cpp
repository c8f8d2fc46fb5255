#include "app/main_window/platforms.h"

#include <QFile>
#include <QTextStream>

#include "app/shared/dialog.h"
#include "app/shared/text.h"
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
    text += QString("%1、%2 %3\n").arg(++number).arg(name, Text(HostOf(link)));
  }
  return text;
}

}  // namespace

void ShowPlatforms(QWidget* parent) {
  const auto [dialog, ui] = NewDialog<Ui::Platforms>(parent);
  ui->list->setPlainText(Platforms());
  dialog->open();
}
