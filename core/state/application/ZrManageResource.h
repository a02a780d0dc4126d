// Stands around code that loads texts, whoever called it. All texts come from one catalogue as long as no
// module brings its own, so there is nothing to switch.
#pragma once

class ZrManageResource
{
public:
    ZrManageResource() {}
    ~ZrManageResource() {}
    ZrManageResource(const ZrManageResource&) = delete;
    ZrManageResource& operator=(const ZrManageResource&) = delete;
};
