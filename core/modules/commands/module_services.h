// What one module brings and others find here. Each module is loaded when it is wanted; without it the answer
// is "no", and nothing happens.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

class IOpenCVHost;
class ZrDbFullSubentPath;
class ZrVDiffExportManager;
enum class ZrSaveDlgAnswer : int;

// Bars with the constraints of objects. True: they are as asked for.
bool zredShowConstraintBar(ZrArray<ZrDbFullSubentPath>& objects);
bool zredHideConstraintBar(ZrArray<ZrDbFullSubentPath>& objects);
bool zredShowConstraintBarForAll(bool show);

// Who processes images. The first one stays until it leaves itself.
class ZrCoreOpenCVServices
{
public:
    static IOpenCVHost* host();
    static bool loadOpenCV();
    static void setHost(IOpenCVHost* host);
    static void unsetHost(const IOpenCVHost* host);
};

// Who writes differences between drawings.
ZrVDiffExportManager* zredGetExportManager();
void zredSetExportManager(ZrVDiffExportManager* manager);

// Functions that a product puts in: one changes the answer to "save changes?", one supplies names of units.
// They answer the one before.
using ZrPreDocCloseCallback = ZrSaveDlgAnswer (*)(ZrSaveDlgAnswer);
ZrPreDocCloseCallback zredSetPreDocCloseCallback(ZrPreDocCloseCallback callback);
using ZrLoadScaleUnitStringsCallback = bool (*)(wchar_t**);
ZrLoadScaleUnitStringsCallback zredSetLoadScaleUnitStringsCallback(ZrLoadScaleUnitStringsCallback callback);
bool zredLoadScaleUnitStrings(wchar_t** strings); // false: nobody knows them

// The folder of a product for mechanical design that is installed beside this one. eNoFile: none is.
Zorv::ErrorStatus zrediGetBrastelInteroperabilityPath(ZrString& path);
