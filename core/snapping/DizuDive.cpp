#include "snapping/DizuDive.h"

void DizuDive::ResetAsnap()
{
    const int gripFlags = m_gripFlags;
    *this = DizuDive();
    m_gripFlags = gripFlags;
}

void DizuDive::SetRelLastPnt(const double* point)
{
    m_relativeStart.set(point[0], point[1], point[2]);
}

// Nothing is searched yet: a sample keeps the pointer's point.
bool DizuDive::smartsnapOK(double*)
{
    return false;
}

void DizuDive::Settpc(const double*) {}

void DizuDive::SetApwidth(bool) {}

void DizuDive::adraft_align(int, double*) {}

void DizuDive::adraft_relative(int, double*) {}

int DizuDive::FilterOsret(double*)
{
    return 1;
}

bool DizuDive::adraft_modify(double*, int*)
{
    return false;
}

void DizuDive::SSCurDraw(double*, int) {}

void DizuDive::adraft_acquire(double*, int, int) {}
