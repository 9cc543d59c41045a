// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyFindBase.h"

#include <QtTest>

namespace
{
/// Finds a word in a text, and marks where.
class Search : public VyFindBase
{
public:
    QString text;
    QList<int> marked;

protected:
    void findImplementation(const QString &pattern, QList<VyFindMatch> &matches) override
    {
        // Goes on one character further, so overlapping matches count: "aa" in "aaa" is found at 0
        // and 1.
        for (int at = text.indexOf(pattern); at >= 0; at = text.indexOf(pattern, at + 1)) {
            matches.append(VyFindMatch(pattern, at));
            marked.append(at);
        }
    }
    void replaceImplementation(const VyFindMatch &match, const QVariant &value) override
    {
        // The container is the pattern itself, so its size tells how many characters to take out.
        text.replace(match.location().toInt(), match.container().toString().size(), value.toString());
    }
    void clearMatches() override
    {
        const QList<VyFindMatch> found = matches();
        // Takes away one mark for each match of the old result.
        for (const VyFindMatch &match : found)
            marked.removeOne(match.location().toInt());
    }
};
}

// Searches "a-a-a", where "a" lies at 0, 2 and 4 and "-" at 1 and 3, and compares the places that
// matchFound() announces.
class VyFindBaseTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void init();
    void goesRound();
    void nothingStaysMarked();
    void replacing();

private:
    std::unique_ptr<Search> m_search;
    QList<int> m_shown;
};

// Qt Test calls this before each test function, so each starts with a new search and an empty
// list.
void VyFindBaseTest::init()
{
    m_search = std::make_unique<Search>();
    m_search->text = "a-a-a";
    m_shown.clear();
    connect(m_search.get(), &VyFindBase::matchFound, this,
            [this](const VyFindMatch &match) { m_shown.append(match.location().toInt()); });
}

void VyFindBaseTest::goesRound()
{
    // Nothing has been found yet, so this emits nothing and the list begins with the 0 from
    // find().
    m_search->findNext();
    m_search->find("a");
    m_search->findPrevious();
    m_search->findNext();
    m_search->findNext();
    QCOMPARE(m_shown, QList<int>({0, 4, 0, 2}));
}

void VyFindBaseTest::nothingStaysMarked()
{
    m_search->find("a");
    QCOMPARE(m_search->marked.size(), 3);
    m_search->find("-");
    QCOMPARE(m_search->marked, QList<int>({1, 3}));
    m_search->finished();
    QVERIFY(m_search->marked.isEmpty());
}

void VyFindBaseTest::replacing()
{
    m_search->find("a");
    m_search->findNext();
    // Takes 2 out of 0, 2, 4. The index stays 1, which now means 4.
    m_search->replaceCurrent("b");
    QCOMPARE(m_search->text, QString("a-b-a"));
    QCOMPARE(m_shown.last(), 4);
    // Replaces at 4 first, giving "a-b-long", so the place 0 still fits.
    m_search->replaceAll("long");
    QCOMPARE(m_search->text, QString("long-b-long"));
    QVERIFY(m_search->matches().isEmpty());
}

QTEST_GUILESS_MAIN(VyFindBaseTest)
#include "VyFindBaseTest.moc"
