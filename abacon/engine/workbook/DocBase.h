// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <VyDocument.h>

#include <QStringList>

#include <memory>

class VyDocumentResourceManager;
class VyOasisSettings;
class VyXmlWriter;

namespace Orvanta::Abacon
{
class Map;
class Sheet;
class SheetAccessModel;

/**
 * A spreadsheet document without part or view: the workbook, and its OpenDocument package.
 *
 * Settings and markup in a package that nobody here edits are kept and written back.
 */
class ABACONODF_EXPORT DocBase : public VyDocument
{
    Q_OBJECT

public:
    enum SaveFlag {
        SaveAll = 0,
        SaveSelected = 1,
    };

    explicit DocBase(VyPart *part = nullptr);
    ~DocBase() override;

    Map *map() const;
    VyDocumentResourceManager *resourceManager() const;
    SheetAccessModel *sheetAccessModel() const;
    int syntaxVersion() const;

    void setReadWrite(bool readWrite = true) override;
    void paintContent(QPainter &painter, const QRect &rect) override;
    // The former format
    bool loadXML(const VyXmlDocument &document, VyStore *store) override;
    QDomDocument saveXML() override;
    /// Hands out a part of such a file that nobody here knows, once.
    bool docData(const QString &name, QDomDocument &part);

    bool completeLoading(VyStore *store) override;

    bool loadOdf(VyOdfReadStore &odfStore) override;
    bool saveOdf(SavingContext &documentContext) override;

    void loadOdfSettings(const VyXmlDocument &settingsDoc);
    /// Charts look for their cells, which may have been read after them. Who fills a workbook calls it at the end.
    void refreshCharts();

Q_SIGNALS:
    void savingBegins(); ///< also that of recovery copies, which disturbs nobody: trial values are away until it ends
    void savingEnds();

protected:
    virtual void initConfig();
    virtual bool saveOdfHelper(SavingContext &documentContext, SaveFlag flag, QString *plainText);
    virtual void saveOdfViewSettings(VyXmlWriter &settingsWriter);
    virtual void saveOdfViewSheetSettings(Sheet *sheet, VyXmlWriter &settingsWriter);

    QStringList &spellCheckIgnoreList() const;

private:
    bool failLoading(const QString &message);
    void loadOdfIgnoreList(const VyOasisSettings &settings);
    void saveOdfSettings(VyXmlWriter &settingsWriter);

    struct Private;
    std::unique_ptr<Private> d;
};
}
