// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QDialog>

class QCheckBox;
class QComboBox;
class ReportSection;
class ReportSectionDetailGroup;
class VyReportDesigner;

/// The settings of a group of records.
class DetailGroupSectionDialog : public QDialog
{
    Q_OBJECT
public:
    DetailGroupSectionDialog(const ReportSectionDetailGroup &group, const VyReportDesigner &designer, QWidget *parent);

    /// The key of the chosen field.
    QString column() const;
    /// Shown ones that are no longer wanted, with all that stands in them.
    QList<ReportSection *> sectionsToHide(const ReportSectionDetailGroup &group) const;
    void apply(ReportSectionDetailGroup &group) const;

private:
    QComboBox *m_column;
    QComboBox *m_sort;
    QCheckBox *m_header;
    QCheckBox *m_footer;
    QCheckBox *m_breakAfterFooter;
};
