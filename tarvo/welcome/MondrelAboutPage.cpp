// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MondrelAboutPage.h"

#include "Calendar.h"
#include "Project.h"

#include <KHTMLPart>
#include <KLocale>
#include <KLocalizedString>
#include <QBuffer>
#include <QFile>
#include <QGuiApplication>
#include <QIcon>
#include <QPainter>
#include <QPixmap>

namespace
{
// Builds the HTML of the welcome pages and writes it to a KHTMLPart. showPage() turns an address
// into one of the page methods; these join translated text with links from linkTo() and have
// page() put it into the template from the resources. The links lead from the introduction through
// the tips and both parts of the tutorial back to the main page. The tutorial pages read their
// dates from m_project, so setProject() must be called before they are shown. Text and arrows
// follow the layout direction of the application.
bool isRightToLeft()
{
    return QGuiApplication::layoutDirection() == Qt::RightToLeft;
}

// The template's place markers are numbered in the order of these arguments: %1 is the direction,
// %5 the header and %6 the text. They are replaced in one pass, so a percent sign in a text isn't
// taken for a marker. If the template can't be read, the page is empty.
QString page(const QString &header, const QString &text)
{
    QFile file(QStringLiteral(":/tarvo/about/page.html"));
    if (!file.open(QIODevice::ReadOnly))
        return QString();
    return QString::fromUtf8(file.readAll())
        .arg(isRightToLeft() ? QStringLiteral("rtl") : QStringLiteral("ltr"), i18n("Tarvo"), i18nc("The desktop's tag line", "Be free."),
             i18n("Tarvo is a Project Planning and Management application."), header, text);
}

/// An arrow and a text that lead to another page.
QString linkTo(const QString &pageName, const QString &text)
{
    // The page is light, whatever the windows are; their icons may be white.
    QPixmap arrow = QIcon::fromTheme(isRightToLeft() ? QStringLiteral("go-previous") : QStringLiteral("go-next")).pixmap(16);
    // SourceIn keeps the transparency of the icon and replaces its colours, so the arrow is dark
    // grey whatever the theme has drawn.
    QPainter painter(&arrow);
    painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter.fillRect(arrow.rect(), Qt::darkGray);
    // The painter must let go of the pixmap before it is saved.
    painter.end();
    QByteArray png;
    QBuffer buffer(&png);
    buffer.open(QIODevice::WriteOnly);
    arrow.save(&buffer, "PNG");
    // The picture travels inside the page as base64, so no image file is needed. pageName has to
    // be one that showPage() knows; others lead to the main page.
    return QStringLiteral("<p class=\"next\"><a href=\"about:tarvo/%1\"><img width=\"16\" height=\"16\" src=\"data:image/png;base64,%2\"> %3</a></p>")
        .arg(pageName, QString::fromLatin1(png.toBase64()), text);
}

QString paragraph(const QString &text)
{
    return QStringLiteral("<p>%1</p>").arg(text);
}
}

void MondrelAboutPage::showPage(KHTMLPart &part, const QUrl &url) const
{
    // A name is compared with the whole address, so "about:tarvo/tips" finds tipsPage() but the
    // same address with a fragment doesn't.
    const struct
    {
        const char *name;
        QString (MondrelAboutPage::*write)() const;
    } pages[] = {
        {"about:tarvo/intro", &MondrelAboutPage::introPage},
        {"about:tarvo/tips", &MondrelAboutPage::tipsPage},
        {"about:tarvo/tutorial", &MondrelAboutPage::tutorialStartPage},
        {"about:tarvo/tutorial2", &MondrelAboutPage::tutorialAllocationPage},
    };
    // Stays if no name fits. This is also how "about:tarvo/main", the last link of the tutorial,
    // gets its page, as the table has no entry for it.
    QString (MondrelAboutPage::*write)() const = &MondrelAboutPage::mainPage;
    for (const auto &page : pages) {
        if (url.toString() == QLatin1String(page.name))
            write = page.write;
    }
    // begin() clears the part and sets the address that relative links refer to; end() finishes
    // the parsing.
    part.begin(url);
    part.write((this->*write)());
    part.end();
}

QString MondrelAboutPage::mainPage() const
{
    // The names given to linkTo() are the ends of the addresses in showPage() and have to change
    // with them.
    return page(i18n("Welcome to Tarvo."),
                paragraph(i18n("These introductory pages should give you an idea of how to use Tarvo and what you can use it for."))
                    + linkTo(QStringLiteral("intro"), i18n("A short introduction."))
                    + linkTo(QStringLiteral("tips"), i18n("Tips on how to manipulate and inspect data."))
                    + linkTo(QStringLiteral("tutorial"), i18n("A small tutorial to get you started."))
                    + QStringLiteral("<p class=\"note\">%1</p>")
                          .arg(i18n("<em>Note:</em> To view these pages when you are in other parts of Tarvo, choose the menu option "
                                    "<em>Help ->  Introduction to Tarvo</em>.")));
}

QString MondrelAboutPage::introPage() const
{
    return page(i18n("A short introduction."),
                paragraph(i18n("Tarvo is intended for managing moderately large projects with multiple resources. To enable you to model your "
                               "project adequately, Tarvo offers different types of task dependencies and timing constraints. Usually you will "
                               "define your tasks, estimate the effort needed to perform each task, allocate resources and then schedule the "
                               "project according to the dependency network and resource availability."))
                    + linkTo(QStringLiteral("tips"), i18n("Next: Tips")));
}

QString MondrelAboutPage::tipsPage() const
{
    return page(i18n("Editing tips."),
                i18n("<br/><b>To</b> edit project data, different views and editors can be selected in the View Selector docker."
                     "<br/><b>The</b> views are generally used to inspect data after the project has been scheduled. No data will appear in the "
                     "views if the project has not been scheduled. Scheduling is done in the Schedules editor."
                     "<br/><b>You</b> can edit attributes in the various editors by selecting the item you want to edit (doubleclick or press "
                     "F2), or open a dialog using the context menu.</ul>")
                    + linkTo(QStringLiteral("tutorial"), i18n("Next: Create a simple project")));
}

// Both steps of the tutorial end with a single link to what comes next.
QString MondrelAboutPage::tutorialPage(const QString &header, const QString &text, const QString &nextPage, const QString &nextText) const
{
    return page(header, text + linkTo(nextPage, nextText));
}

QString MondrelAboutPage::tutorialStartPage() const
{
    // The project's own start, without a look at the calendar, unlike on the next page of the
    // tutorial.
    const QString start = m_project->locale()->formatDateTime(m_project->startTime(), KLocale::FancyLongDate);
    return tutorialPage(i18n("Create the simplest project ever."),
                        i18nc("1=datetime",
                              "Select the task editor <em>Editors->Tasks</em>:<ul>"
                              "<li>Create a task by selecting <em>Add Task</em> in the toolbar.</li>"
                              "<li>Set <em>Type</em> to <em>Duration</em>.</li>"
                              "<li>Set <em>Estimate</em> to <em>8 hours</em>.</li>"
                              "<li>Set <em>Constraint</em> to <em>As Soon As Possible</em>.</li></ul>"
                              "Select the schedules editor <em>Editors->Schedules</em>:<ul>"
                              "<li>Create a schedule by selecting <em>Add Schedule</em> in the toolbar.</li>"
                              "<li>Calculate the schedule by selecting <em>Calculate</em> in the toolbar.</li></ul>"
                              "The task should now have been scheduled to start %1 with a duration of 8 hours. You can check this by selecting "
                              "the gantt chart <em>Views->Gantt</em>.",
                              start),
                        QStringLiteral("tutorial2"), i18n("Next: Resource allocation"));
}

QString MondrelAboutPage::tutorialAllocationPage() const
{
    // The start of the project's time span serves as it is if there is no default calendar.
    // Otherwise the calendar is asked for the first available time after it, up to the end of that
    // span.
    Mondrel::DateTime start = m_project->constraintStartTime();
    if (const Mondrel::Calendar *calendar = m_project->defaultCalendar())
        start = calendar->firstAvailableAfter(start, m_project->constraintEndTime());
    return tutorialPage(i18n("Allocate a resource to the task."),
                        i18nc("1=datetime",
                              "Select the task editor <em>Editors->Tasks</em>:<ul>"
                              "<li>Enter a name (e.g. 'John') in the <em>Allocation</em> column. (Tarvo will automatically create a resource with "
                              "name 'John' under resource group 'Resources'.</li>"
                              "<li>Set <em>Type</em> to <em>Effort</em>.</li></ul>"
                              "Now you need to schedule the project again with the new allocation:<br/>Select the schedules editor "
                              "<em>Editors->Schedules</em> and calculate the schedule by selecting <em>Calculate</em> in the toolbar.<p>"
                              "The task should be scheduled to start %1 with a duration of 8 hours. You can check this by selecting the gantt "
                              "chart <em>Views->Gantt</em>.<p>",
                              m_project->locale()->formatDateTime(start, KLocale::FancyLongDate)),
                        QStringLiteral("main"), i18n("Next: Introduction"));
}
