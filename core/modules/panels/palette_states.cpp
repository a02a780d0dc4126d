#include "modules/panels/palette_states.h"

#include "hostui/ZrParameterCmdContext.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "variables/asymb.h"

#define ZR_PALETTE_STATE(function, name)                                                                     \
    void function(int state)                                                                                 \
    {                                                                                                        \
        setReadOnlySysVar(L##name, state);                                                                   \
    }
ZR_PALETTE_STATE(OPMActiveState, "OPMSTATE")
ZR_PALETTE_STATE(dbConnectActiveState, "DBCSTATE")
ZR_PALETTE_STATE(CTQSetState, "CTQSTATE")
ZR_PALETTE_STATE(TPSetState, "TPSTATE")
ZR_PALETTE_STATE(APSetState, "APSTATE")
ZR_PALETTE_STATE(SSMSetState, "SSMSTATE")
ZR_PALETTE_STATE(LayerManagerSetState, "LAYERMANAGERSTATE")
ZR_PALETTE_STATE(MSMSetState, "MSMSTATE")
ZR_PALETTE_STATE(DRSetState, "DRSTATE")
ZR_PALETTE_STATE(QCSetState, "QCSTATE")
ZR_PALETTE_STATE(ShowPaletteSetState, "SHOWPALETTESTATE")
ZR_PALETTE_STATE(AppStatusBarSetState, "APPSTATUSBARSTATE")
ZR_PALETTE_STATE(LightListSetState, "LIGHTLISTSTATE")
ZR_PALETTE_STATE(SunPropertiesSetState, "SUNPROPERTIESSTATE")
ZR_PALETTE_STATE(MaterialEditorSetState, "MATEDITORSTATE")
ZR_PALETTE_STATE(MaterialBrowserSetState, "MATBROWSERSTATE")
ZR_PALETTE_STATE(RenderPrefsSetState, "RENDERPREFSSTATE")
ZR_PALETTE_STATE(RenderEnvSetState, "RENDERENVSTATE")
#undef ZR_PALETTE_STATE

void ParametersSetStatus(int isOpen)
{
    setReadOnlySysVar(L"PARAMETERSSTATUS", isOpen);
    ZrParameterCmdContextService::instance()->showPalette(isOpen);
}

void ERSetState(int isOpen)
{
    setReadOnlySysVar(L"ERSTATE", isOpen);
    ZrRxVariablesDictionary::setInt16(L"XREFSTATE", static_cast<short>(isOpen));
}

void CleanScreenSetState(int isOpen)
{
    ZrRxVariablesDictionary::setInt16(L"CLEANSCREENSTATE", static_cast<short>(isOpen));
}
