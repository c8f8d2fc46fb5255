#include "app/shared/steady_hand.h"

#include <QAbstractSpinBox>
#include <QComboBox>
#include <QPushButton>
#include <QSlider>
#include <QWheelEvent>

namespace {

bool TakesWheel(const QObject* object) {
  return qobject_cast<const QComboBox*>(object) != nullptr ||
         qobject_cast<const QAbstractSpinBox*>(object) != nullptr ||
         qobject_cast<const QSlider*>(object) != nullptr;
}

}  // namespace

bool SteadyHand::eventFilter(QObject* object, QEvent* event) {
  switch (event->type()) {
    case QEvent::Polish:  // the wheel must not bring the focus either
      if (TakesWheel(object)) qobject_cast<QWidget*>(object)->setFocusPolicy(Qt::StrongFocus);
      return false;
    case QEvent::Enter:  // whoever points to one of Qt's tips wants what it covers
      if (object->inherits("QTipLabel")) qobject_cast<QWidget*>(object)->hide();
      return false;
    case QEvent::Wheel:
      if (!TakesWheel(object) || qobject_cast<QWidget*>(object)->hasFocus()) return false;
      event->ignore();  // what lies below scrolls
      return true;
    case QEvent::MouseButtonDblClick:
      return qobject_cast<QPushButton*>(object) != nullptr;
    default:
      return false;
  }
}
