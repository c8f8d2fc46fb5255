#include "app/color_button.h"

#include <QColorDialog>

ColorButton::ColorButton(QWidget* parent) : QPushButton(parent) {
  SetColor(0);
  connect(this, &QPushButton::clicked, this, &ColorButton::Choose);
}

void ColorButton::SetColor(int color) {
  if (color == color_) return;
  color_ = color;
  const QColor shown(color & 255, color >> 8 & 255, color >> 16 & 255);
  setStyleSheet("ColorButton { background: " + shown.name() + "; }");
  emit ColorChanged();
}

void ColorButton::Choose() {
  auto* dialog = new QColorDialog(palette().color(QPalette::Button), this);
  dialog->setAttribute(Qt::WA_DeleteOnClose);
  connect(dialog, &QColorDialog::colorSelected, this, [this](const QColor& chosen) {
    SetColor(chosen.red() + 256 * chosen.green() + 65536 * chosen.blue());
  });
  dialog->open();
}
