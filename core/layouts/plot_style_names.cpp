#include "layouts/plot_style_names.h"

#include "variables/system_variables.h"

int getDefPlotStyle(const wchar_t*& name)
{
    name = L"Normal";
    return 0;
}

int getDefLayerZeroPlotStyle(const wchar_t*& name)
{
    name = L"Normal";
    return 0;
}

void addUniqueToPlotStyleNameDictionary(const wchar_t*) {}

bool plotStyleNameExistsInDictionary(const wchar_t*)
{
    return false;
}

int plotStylePolicy()
{
    return 1;
}
