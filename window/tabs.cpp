#include "window/tabs.h"

#include <algorithm>

#include <QFileInfo>
#include <QGuiApplication>
#include <QPainter>
#include <QWheelEvent>

// The core changes the sheet or drawing, once a tab is clicked: the wheel would only mark another one.
class Tabs final : public QTabBar
{
protected:
    void wheelEvent(QWheelEvent* event) override { event->ignore(); }
};

QTabBar* makeTabs(QTabBar::Shape shape)
{
    auto* tabs = new Tabs;
    tabs->setShape(shape);
    tabs->setFocusPolicy(Qt::NoFocus);
    tabs->setExpanding(false);
    tabs->setDrawBase(false);
    tabs->setUsesScrollButtons(true);
    tabs->addTab("X"); // as high with tabs as without: else the drawing changes its size while it opens
    tabs->setFixedHeight(tabs->sizeHint().height());
    tabs->removeTab(0);
    return tabs;
}

// The end of the folder's path that no other has: "two", or "two/plans" beside "one/plans".
static QString ownFolder(const QString& file, const QStringList& others)
{
    const QString folder = QFileInfo(file).path();
    for (int parts = 1;; ++parts) {
        const QString end = folder.section('/', -parts);
        const bool isShared = std::ranges::any_of(others, [&](const QString& other) {
            return QFileInfo(other).path().section('/', -parts) == end;
        });
        if (end == folder || (!end.isEmpty() && !isShared))
            return end;
    }
}

QStringList toldApart(QStringList names, const QStringList& files)
{
    const QStringList plain = names;
    for (int i = 0; i < plain.size(); ++i) {
        QStringList others;
        for (int k = 0; k < plain.size(); ++k)
            if (k != i && plain[k] == plain[i])
                others << files[k];
        if (!others.isEmpty() && files[i].contains('/')) // else it isn't saved yet
            names[i] += " – " + ownFolder(files[i], others);
    }
    return names;
}

void fillTabs(QTabBar& tabs, const QStringList& names, int current)
{
    while (tabs.count() > names.size())
        tabs.removeTab(tabs.count() - 1);
    for (int i = 0; i < names.size(); ++i) {
        if (i == tabs.count())
            tabs.addTab(names[i]);
        else if (tabs.tabText(i) != names[i])
            tabs.setTabText(i, names[i]);
    }
    if (tabs.currentIndex() != current)
        tabs.setCurrentIndex(current);
}

QIcon changeMark(bool isThere)
{
    constexpr int size = 16, dot = 6;
    QPixmap picture(size, size);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(isThere ? QGuiApplication::palette().highlight() : QBrush(Qt::NoBrush));
    painter.drawEllipse((size - dot) / 2, (size - dot) / 2, dot, dot);
    return picture;
}

QString tip(const QString& name, const std::string& png)
{
    const QByteArray bytes = QByteArray::fromStdString(png).toBase64();
    const QString picture = png.empty() ? QString() : "<br><img src='data:image/png;base64," + bytes + "'>";
    return "<qt>" + name.toHtmlEscaped() + picture + "</qt>";
}
