// Hears of errors that users aren't bothered with: who met them, a number or name that the sources know, and
// texts that tell more. As it stands nothing is kept and nothing leaves the machine; a host may install its
// own.
#pragma once

#include <initializer_list>

class ZrTelemetryReporter
{
public:
    using Texts = std::initializer_list<const wchar_t*>;

    virtual ~ZrTelemetryReporter() = default;
    virtual void reportNonCriticalError(const wchar_t*, int) {}
    virtual void reportNonCriticalErrorWithParams(const wchar_t*, int, Texts) {}
    virtual void reportNonCriticalManagedErrorWithParams(const wchar_t*, const wchar_t*, Texts) {}

    static ZrTelemetryReporter& instance();
    static ZrTelemetryReporter*
    install(ZrTelemetryReporter* reporter); // the one before; null: nothing is kept
};

void zredLogNonFatalErrorHelper(const wchar_t* source, int id);
void zredLogNonFatalErrorHelperEx(const wchar_t* source, int id, ZrTelemetryReporter::Texts texts);
void zredLogNonFatalMgdErrorHelperEx(const wchar_t* source, const wchar_t* key,
                                     ZrTelemetryReporter::Texts texts);

// Of the core itself.
void zredLogNonFatalCoreErrorHelper(int id);
void zredLogNonFatalCoreErrorHelperEx(int id, ZrTelemetryReporter::Texts texts);
