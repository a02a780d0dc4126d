// A variable's value at hand, without a look-up a read. Waits for a variable that comes later.
#pragma once

#include "runtime/ZrRxVariablesDictionary.h"

// Keeps a setting's value as a T and lets the variable's own change events refresh it. The first
// get() looks the variable up by name, joins its reactors and reads it; later calls return the
// stored copy. While the variable can't be found, each get() looks again and gives the fallback.
template <class T> class ZrRxSysvarCache : public ZrRxVariableReactor
{
public:
    explicit ZrRxSysvarCache(const wchar_t* name, T otherwise = T()) : m_name(name), m_value(otherwise) {}
    ~ZrRxSysvarCache() override { unbind(); }

    T get() const
    {
        if (!m_variable)
            const_cast<ZrRxSysvarCache*>(this)->bind();
        return m_value;
    }
    operator T() const { return get(); }
    bool isBound() const { return m_variable != nullptr; }

    void bind()
    {
        if (m_variable || !(m_variable = ZrRxVariablesDictionary::get()->getVariable(m_name)))
            return;
        m_variable->addReactor(this);
        read();
    }
    void unbind()
    {
        if (m_variable)
            m_variable->removeReactor(this);
        // The last value stays in m_value, and the next get() binds again.
        m_variable = nullptr;
    }

    void changed(const ZrRxVariable*, const ZrRxVariableChangedEventArgs&) override { read(); }

private:
    void read()
    {
        // The value passes through double on its way, so with T int a 2.7 arrives as 2.
        m_value =
            static_cast<T>(ZrRxVariablesDictionary::getDouble(m_variable, static_cast<double>(m_value)));
    }

    ZrString m_name;
    T m_value;
    ZrRxVariable* m_variable = nullptr;
};

// The same, bound and unbound by its owner.
template <class T, class = T> class ZrLpSysVar : public ZrRxSysvarCache<T>
{
public:
    using ZrRxSysvarCache<T>::ZrRxSysvarCache;
    void initialize() { this->bind(); }
    void uninitialize() { this->unbind(); }
};
