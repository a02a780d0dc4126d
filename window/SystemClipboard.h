// Shares the core's clipboard with other programs: texts, and drawings between runs of this one.
#pragma once

#include <QElapsedTimer>
#include <QObject>

inline const QString drawingType = "application/x-zorv-drawing";

class SystemClipboard final
{
public:
    SystemClipboard();
    ~SystemClipboard();
    SystemClipboard(const SystemClipboard&) = delete;
    SystemClipboard& operator=(const SystemClipboard&) = delete;

private:
    void bringIn(); // what another program has copied since
    void giveOut(); // what the core has copied since

    QMetaObject::Connection m_connection;
    bool m_isNewer = true;     // than the core's
    QElapsedTimer m_hasWaited; // for a program that was too busy to answer: since then
    unsigned m_known = 0;      // state of the core's clipboard that both have
};
