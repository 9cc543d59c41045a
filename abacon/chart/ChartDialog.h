// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <ChartCells.h>
#include <ChartEdit.h>
#include <QDialog>

class ChartShape;
class QLabel;
class VyCanvasResourceManager;

namespace Orvanta::Abacon
{
class ChartDatabaseSelector;

/// What people choose of a chart: its kind, title and legend, and the cells. It changes the draft at once and shows it.
class ABACONCOMMON_EXPORT ChartDialog : public QDialog
{
    Q_OBJECT
public:
    ChartDialog(ChartShape *draft, VyCanvasResourceManager *canvasResources, QWidget *parent);

private:
    QWidget *createKinds();
    QWidget *createLook();
    void change(QString ChartDesign::*part, const QString &value);
    void showChoice();
    void showProblem();
    QString problem() const; ///< Why there is nothing to see.

    ChartShape *const m_draft;
    const QByteArray m_original; // some kinds have no use for all cells and names, so each choice begins from here
    ChartDesign m_design;
    const ChartDatabaseSelector *m_cells = nullptr;
    ChartCells m_chosenCells; // without an area until somebody wants others
    QWidget *m_preview;
    QLabel *m_problem;
};
}
