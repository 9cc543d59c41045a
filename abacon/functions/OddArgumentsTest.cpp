// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Cell.h"
#include "Formula.h"
#include "Function.h"
#include "FunctionRepository.h"
#include "Map.h"
#include "Sheet.h"
#include "Value.h"

#include <QTest>

#include <random>

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Orvanta::Abacon;

/**
 * Whatever people and files give to a function, it answers, and soon.
 *
 * Each function is called at random in a process of its own, which an alarm ends. CALLS says how often (usually 400 times).
 */
class OddArgumentsTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void everyFunctionAnswers();

private:
    void callAtRandom(Sheet *sheet, const QString &function, int calls, char *formula);
};

// clang-format off
static constexpr const char *arguments[] = {
    "", "0", "1", "2", "-1", "0.5", "3E9", "-1E10", "1E308", "-1E308", "2E-308", "1000", "43831", "2147483647", "-2147483648",
    "\"\"", "\"x\"", "\"12\"", "\"2020-02-29\"", "\"[h]:mm\"", "\"*?\"", "\"3+4i\"", "\"FF\"", "\"A1\"", "\">1\"",
    "TRUE()", "FALSE()", "1/0", "NA()", "{1;2;3}", "{1;\"x\"|TRUE;4}", "A1", "A2", "A9", "A1:A5", "A1:C5", "B1:B5", "A:A", "1:1", "A1:XFD1048576",
    "INDIRECT(\"J20\")", "J20", "Gone!A1", "A1:A2~B1:B3",
};
// clang-format on

void OddArgumentsTest::callAtRandom(Sheet *sheet, const QString &function, int calls, char *formula)
{
    // The seed depends on the name of the function alone, so a formula that fails comes up again
    // in the next run.
    std::mt19937 random(qHash(function, 1));
    const auto any = [&](int count) { return int(random() % unsigned(count)); };
    const auto known = FunctionRepository::self()->function(function);
    for (int i = 0; i < calls; ++i) {
        int count = any(8);
        // Wrong numbers of arguments are drawn again, since they would not reach the function's
        // own code.
        while (!known->paramCountOkay(count))
            count = any(12);
        QStringList given;
        while (given.size() < count)
            given.append(arguments[any(std::size(arguments))]);
        const QString text = '=' + function + '(' + given.join(';') + ')';
        // Noted before the call, because a process that dies can no longer tell what it was doing.
        // At most 999 bytes and the closing zero are copied.
        qstrncpy(formula, text.toUtf8(), 1000);
        // Setting the alarm again replaces the last one, so each formula has ten seconds of its
        // own.
        alarm(10);
        // Column 10 and row 20 are J20, so the arguments J20 and INDIRECT("J20") make the formula
        // refer to itself.
        Cell(sheet, 10, 20).parseUserInput(text);
        Cell(sheet, 10, 20).formula().eval();
    }
}

void OddArgumentsTest::everyFunctionAnswers()
{
    const int calls = qEnvironmentVariableIsSet("CALLS") ? qEnvironmentVariableIntValue("CALLS") : 400;
    Map map(nullptr, 1);
    Sheet *const sheet = map.addNewSheet("Sheet1");
    for (int row = 1; row <= 5; ++row) {
        // Column A gets 2, 4, 1, 3, 0, column B words and errors in turn, so that ranges mix
        // numbers, texts and errors.
        Cell(sheet, 1, row).parseUserInput(QString::number(row * 7 % 5));
        Cell(sheet, 2, row).parseUserInput(row % 2 ? "word" : "=A1/0");
        Cell(sheet, 3, row).parseUserInput("=A1+1");
    }
    map.flushDamages();

    // Shared memory lets the parent read what the child wrote; ordinary memory is copied by the
    // fork.
    char *const formula = static_cast<char *>(mmap(nullptr, 4096, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    QVERIFY(formula != MAP_FAILED);
    QStringList unanswered;
    const QStringList functions = FunctionRepository::self()->functionNames();
    // An empty repository would otherwise pass without a single call.
    QVERIFY(functions.size() > 400);
    for (const QString &function : functions) {
        const pid_t child = fork();
        if (child == 0) {
            callAtRandom(sheet, function, calls, formula);
            // Leaves without the clean-up of the parent's objects, which the child has only as
            // copies.
            _exit(0);
        }
        int status = -1;
        QCOMPARE(waitpid(child, &status, 0), child);
        // A signal, the alarm's included, leaves a status other than 0, and the memory still holds
        // the last formula tried.
        if (status != 0)
            unanswered.append(QString("%1 (signal %2)").arg(formula).arg(WTERMSIG(status)));
    }
    munmap(formula, 4096);
    QVERIFY2(unanswered.isEmpty(), qPrintable(unanswered.join('\n')));
}

QTEST_MAIN(OddArgumentsTest)
#include "OddArgumentsTest.moc"
