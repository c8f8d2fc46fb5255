#include "app/platforms.h"

#include <QFile>
#include <QTextStream>

#include "core/address.h"
#include "sites/sites.h"
#include "ui_platforms.h"

namespace {

// Each line is a name and the beginning of an item's link.
QString Platforms() {
  QFile file(":/platforms.txt");
  file.open(QIODevice::ReadOnly);
  QTextStream in(&file);
  QString text;
  int number = 0;
  for (QString name, link; !(in >> name >> link).atEnd();) {
    if (FindSite(link.toStdString()) == nullptr) continue;
    const auto host = QString::fromStdString(HostOf(link.toStdString()));
    text += QString("%1、%2 %3\n").arg(++number).arg(name, host);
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
