// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vytext_export.h"

#include <memory>
#include <QList>
#include <VySharedLoadingData.h>

class VyCharacterStyle;
class VyParagraphStyle;
class VyShapeLoadingContext;
class VyStyleManager;

/**
 * The text styles of a document that is being loaded.
 *
 * Those of styles.xml belong to the style manager, the automatic ones of
 * content.xml to this object and die with it.
 */
class VYTEXT_EXPORT VyTextSharedLoadingData : public VySharedLoadingData
{
public:
    VyTextSharedLoadingData();
    ~VyTextSharedLoadingData() override;

    void loadOdfStyles(VyShapeLoadingContext &context, VyStyleManager *manager);

    QList<VyCharacterStyle *> characterStyles(bool stylesDotXml) const;
    VyCharacterStyle *characterStyle(const QString &odfName, bool stylesDotXml) const;
    VyParagraphStyle *paragraphStyle(const QString &odfName, bool stylesDotXml) const;

private:
    struct Private;
    std::unique_ptr<Private> d;
};
