#pragma once

#include <QProxyStyle>

// How all windows are drawn. Their labels show texts as they are, whatever tags are in them.
class Style : public QProxyStyle {
 public:
  Style() : QProxyStyle("Fusion") {}
  using QProxyStyle::polish;

  void polish(QWidget* widget) override;
  QIcon standardIcon(StandardPixmap which, const QStyleOption* option,
                     const QWidget* widget) const override;
};

// A tip that shows a text as it is, whatever tags are in it. A long one gets several lines.
QString Tip(const QString& text);
