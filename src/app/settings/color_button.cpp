#include "app/settings/color_button.h"

#include <QColorDialog>

ColorButton::ColorButton(QWidget* parent) : QPushButton(parent) {
  SetColor(0);
  connect(this, &QPushButton::clicked, this, &ColorButton::Choose);
}

void ColorButton::SetColor(int color) { Show({color & 255, color >> 8 & 255, color >> 16 & 255}); }

void ColorButton::Show(const QColor& color) {
  if (color == color_) return;
  color_ = color;
  setStyleSheet("ColorButton { background: " + color.name() + "; }");
  emit ColorChanged();
}

void ColorButton::Choose() {
  auto* dialog = new QColorDialog(color_, this);
  dialog->setAttribute(Qt::WA_DeleteOnClose);
  connect(dialog, &QColorDialog::colorSelected, this, &ColorButton::Show);
  dialog->open();
}
