/*
 * Keeps a row of property fields in step with the selection: changes only mark it as old, and the
 * next refresh() asks for the values.
 */
#include "window/PropertiesBar.h"

#include <QComboBox>
#include <QHBoxLayout>

#include <utility>

PropertiesBar::PropertiesBar(QWidget* window, Canvas& canvas)
    : QWidget(window), m_inside(new QWidget(this)), m_fields(*m_inside, canvas),
      m_row(new QHBoxLayout(m_inside))
{
    constexpr int margin = 4;
    m_row->setContentsMargins(margin, 0, margin, 0);
    m_row->setSpacing(2 * margin);
    m_row->setSizeConstraint(QLayout::SetFixedSize);
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    setFixedHeight(QComboBox().sizeHint().height()); // also while it is empty: the drawing keeps its size
}

PropertiesBar::~PropertiesBar()
{
    if (m_context)
        m_context->removeReactor(this);
}

void PropertiesBar::refresh(bool hasDrawing)
{
    if (!m_context) {
        m_context = ZrDiManager::getContextManager().getContext(L"SELECTION");
        m_context->addReactor(this);
    }
    m_fields.show(hasDrawing ? m_context : nullptr);
    // The mark is cleared in any case. Without a change the fields stay, provided that they are
    // there exactly when a drawing is; opening the first or closing the last one therefore gets
    // past this.
    if (!std::exchange(m_isOld, false) && hasDrawing == !m_fields.widgets().empty())
        return;
    m_fields.renewChoices();
    if (m_fields.refresh())
        for (QWidget* const each : m_fields.widgets())
            m_row->addWidget(each);
}
