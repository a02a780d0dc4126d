// Tabs of drawings and of layouts.
#pragma once

#include <QIcon>
#include <QTabBar>

#include <string>

QTabBar* makeTabs(QTabBar::Shape shape); // the drawing keeps the keys
// Copied folders hold drawings of equal names: those have the name of their folder behind them.
QStringList toldApart(QStringList names, const QStringList& files);
void fillTabs(QTabBar& tabs, const QStringList& names, int current);

// Before the name of a drawing that isn't saved. Others have as much room there, so that no tab moves.
QIcon changeMark(bool isThere);

// Names are shown as they are, whatever the toolkit would read into them.
QString tip(const QString& name, const std::string& png = {});
