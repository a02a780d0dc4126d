// Looks at referenced files, beside the user's work: a worker reads them, the main thread takes in what it
// has found. What was found is shown when nothing else goes on.
#pragma once

#include "references/watch_data.h"

// Begins to look at those of one drawing. False: nobody watches it.
bool CheckDatabaseForXrefNotifications(ZrDbDatabase* database);

// Looks at those of all drawings again and again: many users stay in one drawing all day.
class ZrMTEXrefNotificationTask
{
public:
    ZrMTEXrefNotificationTask() = default;
    ~ZrMTEXrefNotificationTask() { stop(); }
    ZrMTEXrefNotificationTask(const ZrMTEXrefNotificationTask&) = delete;
    ZrMTEXrefNotificationTask& operator=(const ZrMTEXrefNotificationTask&) = delete;

    void start(); // at once, then every XNOTIFYTIME minutes
    void stop();
    bool isRunning() const { return m_timer; }
    // One time. False: notices are on, but no drawing is watched; then it ends.
    static bool CheckDatabasesForXrefNotifications();

private:
    static void timerIsDue(void*, unsigned, unsigned long timer, unsigned);

    unsigned long m_timer = 0;
};

void stopLookingAtReferences(); // the program ends

// The next idle moment needn't wait for the usual time between notices.
void showXrefNotificationsSoon();
