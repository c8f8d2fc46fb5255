#pragma once

#include <QPushButton>

// Shows a colour and lets the user choose another one.
class ColorButton : public QPushButton {
  Q_OBJECT
  // red + 256 * green + 65536 * blue
  Q_PROPERTY(int color READ Color WRITE SetColor NOTIFY ColorChanged USER true)

 public:
  explicit ColorButton(QWidget* parent = nullptr);
  int Color() const { return color_.red() + 256 * color_.green() + 65536 * color_.blue(); }
  void SetColor(int color);

 signals:
  void ColorChanged();

 private:
  void Show(const QColor& color);
  void Choose();

  QColor color_;
};
