// The drawings that the user worked on lately, on the page that stands in for them while none is open.
#pragma once

#include <QListWidget>

#include <functional>

class RecentDrawings final : public QListWidget
{
public:
    // `whenCoreWaits` runs a step as soon as drawings may be opened and closed.
    RecentDrawings(std::function<void(std::function<void()> step)> whenCoreWaits, QWidget* parent);
    ~RecentDrawings() override;

protected:
    void showEvent(QShowEvent* event) override; // no drawing is open any more

private:
    void refresh();
    void act(const QString& action, const QString& path);
    void showActions(const QPoint& place);

    std::function<void(std::function<void()> step)> m_whenCoreWaits;
};
