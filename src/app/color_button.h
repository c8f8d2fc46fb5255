#pragma once

#include <QPushButton>

// Shows a colour and lets the user choose another one.
class ColorButton : public QPushButton {
  Q_OBJECT
  // red + 256 * green + 65536 * blue
  Q_PROPERTY(int color READ Color WRITE SetColor NOTIFY ColorChanged USER true)

 public:
  explicit ColorButton(QWidget* parent = nullptr);
  int Color() const { return color_; }
  void SetColor(int color);

 signals:
  void ColorChanged();

 private:
  void Choose();

  int color_ = -1;
};
