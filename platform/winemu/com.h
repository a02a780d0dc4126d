// Counted objects of other programs' making. None exist here, but modules may bring their own.
#pragma once

struct IUnknown {
    virtual unsigned AddRef() = 0;
    virtual unsigned Release() = 0; // the object goes with its last reference

protected:
    ~IUnknown() = default;
};
