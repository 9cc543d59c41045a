// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ZpSectionData.h"

#include <QDialog>

class QCheckBox;
class QGroupBox;
class QListWidget;
class ReportSection;
class ReportSectionDetail;
class VyReportDesigner;

/// Switches the sections of a report on and off, and arranges its groups. Each change takes effect at once.
class SectionEditor : public QDialog
{
    Q_OBJECT
public:
    SectionEditor(VyReportDesigner *designer, QWidget *parent);

private:
    QGroupBox *createSectionBox(const QString &title, bool isHeader);
    QCheckBox *createSectionSwitch(const QString &text, const QString &objectName, ZpSectionData::Section type);
    void switchSection(QCheckBox *box, ZpSectionData::Section type, bool on);
    bool mayDelete(const QList<ReportSection *> &sections);

    QGroupBox *createGroupBox();
    QString nameOfColumn(const QString &column) const;
    void addGroup();
    void editGroup();
    void removeGroup();
    void moveGroup(int offset);

    VyReportDesigner *m_designer;
    ReportSectionDetail *m_detail;
    QListWidget *m_groups;
};
