/*
 * Turns the command line into the shared edition flags, from which the name and splash path are
 * worked out anew at each call, so ReadEditionSwitches must run before they are asked for.
 */
#include "core/Edition.h"

#include <QDir>
#include <QFile>

#include "core/EngineState.h"

void ReadEditionSwitches(const QStringList& arguments) {
    const auto isGiven = [&](const char* name, Qt::CaseSensitivity spelling = Qt::CaseSensitive) {
        return arguments.contains(QLatin1String(name), spelling);
    };
    const bool isWallMount = isGiven("--vastrowm");  // goes before the desktop variant when both are given
    vastroEdition = isWallMount || isGiven("--vastrodt");
    // Inside the Vastro edition the flag means the wall mount and --dervan is not looked at:
    // --vastrodt with --dervan leaves it false.
    editionFlag = vastroEdition ? isWallMount : isGiven("--dervan", Qt::CaseInsensitive);
    rescueStart = isGiven("--rescue") || isGiven("--panic");
    secondWindow = isGiven("--secondwindow", Qt::CaseInsensitive);
    // An existing file of that name does the same as the switch, whatever is in it.
    shadowVisible = isGiven("--shadowvisible") || QFile::exists(QDir::homePath() + "/SHOW_SHADOW");
    // Started under one of the product's names, the program is the product.
    productMode = isGiven("--mini", Qt::CaseInsensitive);
    for (const char* name : {"bramble", "alpha", "tessary", "dervan"}) {
        // The whole first argument is searched, folders included, so /opt/tessary/engine counts as
        // well; the list must not be empty.
        productMode |= arguments[0].contains(name, Qt::CaseInsensitive);
    }
}

QString ProductDisplayName() {
    if (vastroEdition) return QString("Vastro Show ") + (editionFlag ? "WM" : "DT") + " PC";
    return QString(editionFlag ? "Dervan" : "Tessary") + " PC";
}

QString SplashImagePath() {
    if (vastroEdition) return editionFlag ? ":/images/vastro/VastroWMSplash.png" : ":/images/vastro/VastroDTSplash.png";
    return editionFlag ? ":/images/dervansplash.png" : ":/images/pc_splash.png";
}

QString BuildDateText() { return BUILD_DATE " " BUILD_TIME; }

QString BuildRevision() { return BUILD_REVISION; }

QString VersionText() { return "2.0"; }

QString EngineVersionText() {
    return QString("%1.%2.%3").arg(engineVersion.major).arg(engineVersion.minor).arg(engineVersion.build);
}

QString FullVersionText() {
    return ProductDisplayName() + " (RELEASE) " + BuildDateText() + " (SVN" + BuildRevision() + ") ";
}
