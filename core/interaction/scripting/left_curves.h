// Programs move the vertices that a user has drawn, of polylines and meshes that have been rounded since. The
// curve or surface follows once they are done, unless they have moved what it is made of, too.
#pragma once

class ZrDbObject;

void noteCurveOf(const ZrDbObject& changing); // before a list changes it
