#include "app/main_window/platforms.h"

#include <QTextStream>

#include "albums/albums.h"
#include "app/shared/built_in.h"
#include "app/shared/dialog.h"
#include "app/shared/text.h"
#include "core/address.h"
#include "ui_platforms.h"

namespace {

// Each line is a name and, of a shop, the beginning of its items' links and what else it offers.
QString Platforms() {
  QTextStream in(BuiltIn("platforms.txt"));
  QString text;
  int number = 0;
  for (QString line; in.readLineInto(&line);) {
    const auto parts = line.split(' ');
    text += QString("%1、%2 %3")
                .arg(++number)
                .arg(parts[0], Text(HostOf(parts.value(1).toStdString())));
    text += parts.size() > 2 ? "（" + parts[2] + "）\n" : "\n";
  }
  for (const auto& albums : kAlbumMenu)
    text += QString("%1、%2（在“工具”菜单中）\n").arg(++number).arg(Text(albums.caption));
  return text;
}

}  // namespace

void ShowPlatforms(QWidget* parent) {
  const auto [dialog, ui] = NewDialog<Ui::Platforms>(parent);
  ui->list->setPlainText(Platforms());
  dialog->open();
}
