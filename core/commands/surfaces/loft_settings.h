// What the dialog for LOFT's settings gets to work on.
#pragma once

#include "modeler/shape_kernel.h"
#include "surfaces/profiles.h"

class ZrDbLoftOptions : public zr::LoftWishes
{
};

class ZrDbLoftProfileData
{
public:
    explicit ZrDbLoftProfileData(const Profile& profile) : m_profile(profile) {}
    const Profile& profile() const { return m_profile; }

private:
    const Profile& m_profile;
};

// The loft in the drawing, while its options change.
class ZrDbLoftCommandPreview
{
public:
    virtual bool update() = 0; // false: nothing can be made so, and the one before stays

protected:
    ~ZrDbLoftCommandPreview() = default;
};
