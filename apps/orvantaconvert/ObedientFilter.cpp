// SPDX-License-Identifier: LGPL-2.0-or-later
#include <csignal>
#include <KPluginFactory>
#include <QFile>
#include <QFileInfo>
#include <QThread>
#include <stdexcept>
#include <unistd.h>
#include <VyFilter.h>
#include <VyFilterChain.h>

/// Reads its input line by line: "write TEXT", "write-beside NAME", "fill BYTES", "say MESSAGE", "throw", "end STATUS",
/// "stop", as if the user had pressed Ctrl+C.
class ObedientFilter : public VyFilter
{
    Q_OBJECT
public:
    ObedientFilter(QObject *parent, const QVariantList &)
        : VyFilter(parent)
    {
    }

    // Carries out the orders in turn until one ends the run. An unknown order is passed over, and
    // input that runs out without "end" counts as success.
    ConversionStatus convert(const QByteArray &from, const QByteArray &to) override
    {
        if (from != "application/wordperfect" || to != "text/HTML")
            return StatusNotHandled; // only its own spelling will do
        QFile input(m_chain->inputFile());
        if (!input.open(QIODevice::ReadOnly))
            return StatusFileNotFound;
        while (!input.atEnd()) {
            const QString line = QString::fromUtf8(input.readLine()).trimmed();
            const QString order = line.section(' ', 0, 0);
            // All after the first blank, so "say It is" keeps "It is" as its message.
            const QString argument = line.section(' ', 1);
            if (order == "write" && !write(m_chain->outputFile(), argument.toUtf8()))
                return StatusWriteFailed;
            if (order == "write-beside" && !write(QFileInfo(m_chain->outputFile()).path() + '/' + argument, "beside"))
                return StatusWriteFailed;
            if (order == "fill" && !write(m_chain->outputFile(), QByteArray(argument.toInt(), 'x')))
                return StatusWriteFailed;
            if (order == "say")
                setErrorMessage(argument);
            if (order == "throw")
                throw std::runtime_error("the roof is on fire");
            if (order == "stop") {
                // The signal goes to the whole process, where another thread may take it. The
                // sleep keeps the filter from finishing in the meantime.
                kill(getpid(), SIGINT);
                QThread::sleep(60);
            }
            // The number is passed on even if no status has that value, as 42 in the tests.
            if (order == "end")
                return ConversionStatus(argument.toInt());
        }
        return StatusOk;
    }

private:
    // Replaces what the file held before. The flush() belongs to the test for success: QFile
    // buffers, so a full disk may not show until then.
    static bool write(const QString &path, const QByteArray &data)
    {
        QFile file(path);
        return file.open(QIODevice::WriteOnly) && file.write(data) == data.size() && file.flush();
    }
};

K_PLUGIN_FACTORY_WITH_JSON(ObedientFilterFactory, "obedientfilter.json", registerPlugin<ObedientFilter>();)
#include "ObedientFilter.moc"
