// Numbers that have to obey equations, each of few of them.
#pragma once

#include <vector>

namespace zr
{

struct Equation {
    // How far it is from being true, of the numbers in the order of `places` and of one that is given.
    using Error = double (*)(const double* values, double given);

    Error error;
    std::vector<int> places;
    double given = 0;
    int rule = 0; // for whoever made it
};

class Equations
{
public:
    std::vector<double> values;
    std::vector<bool> isHeld; // as long as the others can follow
    std::vector<Equation> equations;

    double errorOf(const Equation& equation) const;
    bool isTrue(const Equation& equation) const;

    // Changes as little as possible. Equations that share no numbers don't disturb each other. False: some
    // can't be true together.
    bool solve();
    bool hasGivenWay() const { return m_hasGivenWay; } // held numbers had to change

private:
    using Chain = std::vector<const Equation*>; // that share numbers

    std::vector<Chain> chains() const;
    bool holdSome(const Chain& chain);
    bool solve(const Chain& chain, bool holds);
    bool step(const Chain& chain, bool holds);
    bool isTrue(const Chain& chain) const;
    double errorOf(const Chain& chain) const;
    double size() const;

    mutable double m_size = 0; // 0: not known yet
    bool m_hasGivenWay = false;
};

} // namespace zr
