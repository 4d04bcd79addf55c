/*
 * Lets the operator choose a stored domain and enter its password. activate builds the rows from
 * the known domains, applyButton writes the choice, and both ways out end in cancelButton, which
 * empties the form and emits done. The page therefore has to be activated again before each
 * showing.
 */
#include "bramble_ui/panels/setup/PanelSetup_DomainPassword.h"

#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/prompts/FormRows.h"
#include "core/PasswordHash.h"
#include "core/SettingKeys.h"

namespace {
constexpr int domainRow = 0;
constexpr int passwordRow = 1;
}  // namespace

QString PanelSetup_DomainPassword::storedDomain() { return ReadSetting(SettingKeys::quillnetDomain); }

void PanelSetup_DomainPassword::build() {
    SetupFormPage::build();
    applyKey()->setName("Domain Apply");
    cancelKey()->setName("Domain Cancel");
}

void PanelSetup_DomainPassword::activate(QVariant) {
    const QString stored = storedDomain();
    QStringList domains = RoomApi::knownQuillnetDomains();
    domains.sort();
    // A stored domain that is not known at the moment is put first, so it can still be shown and
    // kept.
    if (!stored.isEmpty() && !domains.contains(stored)) domains.prepend(stored);

    form()->clearProperties();
    addRows(form(), {{.id = domainRow, .section = tr("Domain"), .label = tr("Domain Name"), .value = 0, .encoder = 0},
                     {.id = passwordRow,
                      .section = tr("Password"),
                      .sectionOrder = 1,
                      .label = tr("Password"),
                      .value = QString("Nothing"),
                      .format = PanelFieldDataFormat::Password,
                      .entryButton = true,
                      .displayMode = PropertyDisplayMode::Masked}});
    setOptions(domainRow, domains);
    // The choice -1 matches what indexOf returns for a name that isn't in the list, so "---"
    // appears when no domain is stored.
    form()->addPropertyChoice(domainRow, -1, "---");
    form()->setPropertyValue(domainRow, static_cast<int>(domains.indexOf(stored)));
}

void PanelSetup_DomainPassword::applyButton() {
    const QVariant domain = form()->propertyOptionText(domainRow);
    // Without a valid option text nothing is written and the page stays open.
    if (!domain.isValid()) return;
    WriteSetting(SettingKeys::quillnetDomain, domain.toString());
    // The row starts with a fixed text, so only an edited row counts as a password. It is put in
    // lower case before hashing, which makes capitals irrelevant.
    if (form()->isPropertyEdited(passwordRow)) {
        RoomApi::setQuillnetDomainPassword(HashPassword(form()->propertyValue(passwordRow).toString().toLower()));
    }
    cancelButton();
}

void PanelSetup_DomainPassword::cancelButton() {
    form()->clearProperties();
    emit done();
}
