// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TypedField.h"

#include "TypedText.h"

#include <QValidator>

namespace Mondrel
{
namespace
{
class WholeText : public QValidator
{
public:
    explicit WholeText(TypedField &field)
        : QValidator(&field)
        , m_field(field)
    {
    }

    State validate(QString &text, int &) const override { return m_field.canRead(text) ? Acceptable : Intermediate; }

    /// Asked for when the field is to be left: whoever typed it knows better how to mend it.
    void fixup(QString &) const override { markUnreadable(m_field, m_field.hint()); }

private:
    TypedField &m_field;
};
}

TypedField::TypedField(QWidget *parent)
    : QLineEdit(parent)
{
    setValidator(new WholeText(*this));
}
}
