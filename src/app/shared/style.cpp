#include "app/shared/style.h"

#include <QComboBox>
#include <QItemDelegate>
#include <QLabel>
#include <QStyledItemDelegate>
#include <QTextDocument>

#include "app/shared/icon.h"

void Style::polish(QWidget* widget) {
  QProxyStyle::polish(widget);
  // The rows of combo lists heed the style sheet only when they are drawn like those of other
  // lists.
  auto* box = qobject_cast<QComboBox*>(widget);
  if (box != nullptr && qobject_cast<QItemDelegate*>(box->itemDelegate()) != nullptr)
    box->setItemDelegate(new QStyledItemDelegate(box));
  // What shops and pages say may have tags in it, and Qt would load the files that they name. Tips
  // get theirs from Tip().
  auto* label = qobject_cast<QLabel*>(widget);
  if (label != nullptr && label->textFormat() == Qt::AutoText && !label->inherits("QTipLabel"))
    label->setTextFormat(Qt::PlainText);
}

// Each menu bar asks for an icon that stands in for items without room. Drawing our own spares
// every start the loading of all image formats.
QIcon Style::standardIcon(StandardPixmap which, const QStyleOption* option,
                          const QWidget* widget) const {
  return which == SP_ToolBarHorizontalExtensionButton
             ? Icon("down")
             : QProxyStyle::standardIcon(which, option, widget);
}

QString Tip(const QString& text) {
  constexpr int kLine = 100;
  const bool is_plain = text.size() <= kLine && !Qt::mightBeRichText(text);
  return is_plain ? text : "<p>" + text.toHtmlEscaped() + "</p>";
}
