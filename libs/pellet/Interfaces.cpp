// SPDX-License-Identifier: LGPL-2.0-or-later
// Interfaces without code of their own: their tables have to stand in one library, or casts between plug-ins fail.
#include "VyChart.h"
#include "VyDataCenterBase.h"
#include "VyShapeApplicationData.h"
#include "VySharedLoadingData.h"
#include "VyShapeObserver.h"

VyChart::ChartModel::~ChartModel() = default;
VyChart::ChartInterface::~ChartInterface() = default;
VyDataCenterBase::~VyDataCenterBase() = default;
VyShapeApplicationData::~VyShapeApplicationData() = default;
VySharedLoadingData::~VySharedLoadingData() = default;
VyShapeObserver::~VyShapeObserver() = default;
