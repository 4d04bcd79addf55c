#include "core/Edition.h"

#include "core/EngineState.h"

QString ProductDisplayName() {
    if (vastroEdition) return QString("Vastro Show ") + (editionFlag ? "WM" : "DT") + " PC";
    return QString(editionFlag ? "Dervan" : "Tessary") + " PC";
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
