#include "app/url_list.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QHelpEvent>
#include <QMimeData>
#include <QTextBlock>
#include <QToolTip>
#include <QUrl>
#include <algorithm>

#include "app/links.h"
#include "core/encoding.h"
#include "core/files.h"

namespace {

constexpr QColor kFailed(230, 60, 60, 45);  // suits light and dark skins

QTextEdit::ExtraSelection Mark(QTextCursor line, const QColor& color) {
  line.clearSelection();
  QTextEdit::ExtraSelection mark;
  mark.cursor = line;
  mark.format.setBackground(color);
  mark.format.setProperty(QTextFormat::FullWidthSelection, true);
  return mark;
}

}  // namespace

UrlList::UrlList(QWidget* parent) : QPlainTextEdit(parent) {
  setLineWrapMode(NoWrap);
  setTabChangesFocus(true);
  // A mark goes with its line.
  connect(this, &QPlainTextEdit::textChanged, this, [this] {
    const auto gone = [](const Failure& failure) { return !failure.line.hasSelection(); };
    if (std::erase_if(failures_, gone) > 0) ShowMarks();
  });
}

void UrlList::SetLines(const std::vector<std::string>& lines) {
  std::string joined;
  for (const auto& line : lines) joined += (joined.empty() ? "" : "\n") + line;
  const auto text = QString::fromStdString(joined), old = toPlainText();
  // Only what differs is replaced, so that the user's place and the marks stay where they are.
  const auto same = std::ranges::mismatch(old, text).in1 - old.begin();
  const auto most = std::min(old.size(), text.size()) - same;
  const auto tail = std::mismatch(old.rbegin(), old.rbegin() + most, text.rbegin()).first;
  const auto same_end = tail - old.rbegin();
  if (same + same_end == std::max(old.size(), text.size())) return;
  QTextCursor middle(document());
  middle.setPosition(static_cast<int>(same));
  middle.setPosition(static_cast<int>(old.size() - same_end), QTextCursor::KeepAnchor);
  middle.insertText(text.mid(same, text.size() - same_end - same));
}

void UrlList::Clean() { SetLines(CleanLines(Text())); }

void UrlList::Add(const QString& text) {
  SetLines(CleanLines((toPlainText() + "\n" + text).toStdString()));
}

QTextCursor UrlList::Find(const QString& line) const {
  for (auto block = document()->begin(); block.isValid(); block = block.next()) {
    if (block.length() != line.size() + 1 || block.text() != line) continue;
    QTextCursor found(block);
    found.movePosition(QTextCursor::EndOfBlock, QTextCursor::KeepAnchor);
    return found;
  }
  return {};
}

void UrlList::Remove(const QString& line) {
  auto found = Find(line);
  if (!found.hasSelection()) return;
  found.removeSelectedText();
  // The line break behind it, or, of the last line, the one in front.
  found.atEnd() ? found.deletePreviousChar() : found.deleteChar();
}

void UrlList::WatchClipboard(bool on) {
  disconnect(clipboard_);
  if (!on) return;
  const auto* clipboard = QGuiApplication::clipboard();
  clipboard_ = connect(clipboard, &QClipboard::dataChanged, this, [this, clipboard] {
    const auto text = clipboard->text();
    if (text.contains("http") && !toPlainText().contains(text)) Add(text);
  });
}

void UrlList::MarkCurrent(const QString& line) {
  current_ = Find(line);
  ShowMarks();
  if (current_.isNull()) return;
  auto place = current_;
  place.clearSelection();
  place.movePosition(QTextCursor::StartOfBlock);
  setTextCursor(place);
}

void UrlList::MarkFailed(const QString& line, const QString& why) {
  failures_.push_back({Find(line), why});
  ShowMarks();
}

void UrlList::ForgetMarks() {
  current_ = {};
  failures_.clear();
  ShowMarks();
}

void UrlList::ShowMarks() {
  QList<QTextEdit::ExtraSelection> marks;
  for (const auto& failure : failures_) marks.push_back(Mark(failure.line, kFailed));
  auto color = palette().color(QPalette::Highlight);
  color.setAlpha(45);
  if (!current_.isNull()) marks.push_back(Mark(current_, color));
  setExtraSelections(marks);
}

void UrlList::changeEvent(QEvent* event) {
  QPlainTextEdit::changeEvent(event);
  if (event->type() == QEvent::PaletteChange) ShowMarks();
}

bool UrlList::event(QEvent* event) {
  if (event->type() != QEvent::ToolTip) return QPlainTextEdit::event(event);
  const auto* help = static_cast<QHelpEvent*>(event);
  const auto block = cursorForPosition(viewport()->mapFromParent(help->pos())).block();
  QString why;
  for (const auto& failure : failures_)
    if (failure.line.block() == block) why = failure.why;
  QToolTip::showText(help->globalPos(), why, this);
  return true;
}

void UrlList::mouseDoubleClickEvent(QMouseEvent* event) {
  QPlainTextEdit::mouseDoubleClickEvent(event);
  if (!isReadOnly() && !document()->isEmpty()) emit DoubleClicked();
}

void UrlList::focusOutEvent(QFocusEvent* event) {
  QPlainTextEdit::focusOutEvent(event);
  // A menu of the box itself still works on the text as it is.
  if (event->reason() != Qt::PopupFocusReason && !isReadOnly()) Clean();
}

bool UrlList::canInsertFromMimeData(const QMimeData* data) const {
  return data->hasUrls() || data->hasText();
}

void UrlList::insertFromMimeData(const QMimeData* data) {
  bool file = false;
  for (const auto& url : data->urls()) {
    if (!url.isLocalFile()) continue;
    file = true;
    Drop(url.toLocalFile());
  }
  // Much faster than the way of rich texts.
  if (!file) textCursor().insertText(data->text());
}

void UrlList::Drop(const QString& file) {
  if (file.endsWith(".csv", Qt::CaseInsensitive)) return Add(file);
  if (!file.endsWith(".txt", Qt::CaseInsensitive)) return;
  const auto text = FileBytesToText(ReadWholeFile(file.toStdString()));
  text.empty() ? emit NotReadable(file) : SetLines(CleanLines(text));
}
