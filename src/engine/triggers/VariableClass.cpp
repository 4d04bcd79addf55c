/*
 * Finds variables by the comma-separated entries of their match lists, and keeps those lists and
 * the pages' patch texts free of shared entries. A search goes through a page's variables in page
 * order and takes the first that fits. Both bare numbers and entries of the form "name.number" can
 * give a variable its number. Setting a match list or a patch text first takes its entries from
 * the others, and a new patch text also has the bindings drawn up again.
 */
#include "triggers/VariableClass.h"

#include <algorithm>
#include <ranges>

#include "records/ShowFileStream.h"

namespace {
// The entries are views into the list, which must outlive them and stay unchanged meanwhile.
auto Entries(const QString& list) { return QStringView(list).tokenize(u',', Qt::SkipEmptyParts); }

/// A list without the entries that another one has.
QString WithoutEntriesOf(const QString& list, const QString& other) {
    // Whole entries are compared, case and spaces included: "12,Main.3,4" without "3,4" leaves
    // "12,Main.3".
    const QStringList taken = other.split(',');
    QStringList kept = list.split(',');
    kept.removeIf([&](const QString& entry) { return taken.contains(entry); });
    return kept.join(',');
}

/// The value of an entry that is nothing but a number.
std::optional<int> NumberOf(QStringView entry) {
    const auto isDigit = [](QChar character) { return character >= u'0' && character <= u'9'; };
    // Signs fail this test, and a number too great for an int gives 0.
    if (!std::ranges::all_of(entry, isDigit)) return {};
    return entry.toInt();
}

std::optional<int> NumberFor(QStringView prefix, QStringView entry) {
    // The dot must follow the prefix at once, so "B1" does not claim "B12.7". Text after the dot
    // that is no number gives 0.
    const bool isNamed = entry.startsWith(prefix) && entry.sliced(prefix.size()).startsWith(u'.');
    return isNamed ? entry.sliced(prefix.size() + 1).toInt() : NumberOf(entry);
}

int PositionOf(Handle handle, const std::vector<Handle>& handles) {
    const auto found = std::ranges::find(handles, handle);
    return found == handles.end() ? 0 : static_cast<int>(found - handles.begin());
}

Handle HandleAt(int position, const std::vector<Handle>& handles) {
    return position >= 0 && position < std::ssize(handles) ? handles[static_cast<std::size_t>(position)] : Handle();
}

// Handles are looked up while the view is walked, so the page's items must not change during the
// walk; GetVariables gives a copy for callers that may change them.
auto VariablesOn(const VariablePageClass& page) {
    return page.items | std::views::transform([](Handle handle) { return variablePool->Find(handle); }) |
           std::views::filter([](const VariableClass* variable) { return variable != nullptr; });
}
}  // namespace

QString VariableClass::Transfer(ShowFileStream& stream) {
    // Reading and writing share this line, so the order of the fields is their order in the file.
    stream(page, name, defaultValue, type, matchList, groupList, reservedValue, actions, Zeros{50});
    return stream.ErrorFor("variable");
}

bool VariableClass::MatchesText(const QString& text) const {
    return std::ranges::any_of(Entries(matchList), [&](QStringView entry) { return entry == text; });
}

int VariableClass::ValueForPrefix(const QString& prefix) const {
    // The first entry that gives a number decides: "Main.3,12" is 3 for "Main" and 12 for another
    // name.
    for (const QStringView entry : Entries(matchList)) {
        if (const auto number = NumberFor(prefix, entry)) return *number;
    }
    return 0;
}

std::optional<int> VariableClass::QzmValueForDevice(int device) const {
    const QString prefix = "B" + QString::number(device);
    for (const QStringView entry : Entries(matchList)) {
        const auto number = NumberFor(prefix, entry);
        // Numbers out of range are passed over and the search goes on: "300,B12.7" gives 7 for
        // device 12.
        if (number && *number >= 1 && *number <= 255) return number;
    }
    return {};
}

int VariableClass::MaxNumber() const {
    int greatest = 0;
    // Entries with a name don't count: "12,Main.40" gives 12.
    for (const QStringView entry : Entries(matchList)) greatest = std::max(greatest, NumberOf(entry).value_or(0));
    return greatest;
}

void VariableClass::SetMatchList(QString text) {
    const VariablePageClass* const ownPage = PtrMapClass::Find(variablePagePool, page);
    if (ownPage == nullptr) return;
    for (VariableClass* variable : VariablesOn(*ownPage)) {
        variable->matchList = WithoutEntriesOf(variable->matchList, text);
    }
    matchList = std::move(text);
}

int VariableClass::PositionInPage() const {
    const VariablePageClass* const ownPage = variablePagePool->Find(page);
    return ownPage == nullptr ? 0 : PositionOf(handle, ownPage->items);
}

bool MapVariablesClass::DeleteVariable(Handle variable) { return variablePagePool->DeleteItem(*this, variable); }

VariableClass* VariablePageClass::CreateVariable(Handle requested) {
    // 64 bits, so that 1 can be added even to the greatest int. Variables with "2,5" and "Main.9"
    // give the new one "6".
    std::int64_t greatest = 0;
    for (const VariableClass* variable : VariablesOn(*this)) {
        greatest = std::max<std::int64_t>(greatest, variable->MaxNumber());
    }
    VariableClass* const variable = CreateItem(variablePool, requested);
    variable->matchList = QString::number(greatest + 1);
    return variable;
}

VariableClass* VariablePageClass::FindVariableMatching(const QString& text) const {
    for (VariableClass* variable : VariablesOn(*this)) {
        if (variable->MatchesText(text)) return variable;
    }
    return nullptr;
}

VariableClass* VariablePageClass::FindVariableByName(const QString& wanted) const {
    for (VariableClass* variable : VariablesOn(*this)) {
        if (variable->name == wanted) return variable;
    }
    return nullptr;
}

std::vector<VariableClass*> VariablePageClass::GetVariables() const {
    auto variables = VariablesOn(*this);
    return {variables.begin(), variables.end()};
}

VariableClass* VariablePageClass::GetVariableAt(int position) const {
    return variablePool->Find(HandleAt(position, items));
}

std::map<int, VariableClass*> VariablePageClass::GetNumberedVariables(int greatest) const {
    std::map<int, VariableClass*> numbered;
    for (VariableClass* variable : VariablesOn(*this)) {
        for (const QStringView entry : Entries(variable->matchList)) {
            const std::optional<int> number = NumberOf(entry);
            // Entries such as "007" are left out, for a search for "7" compares text and would not
            // find them. The first variable of a number stays, as in that search.
            if (number && *number <= greatest && entry == QString::number(*number)) numbered.emplace(*number, variable);
        }
    }
    return numbered;
}

int VariablePageClass::PositionInPool() const { return PositionOf(handle, variablePagePool->orderedPages); }

void VariablePageClass::SetPatchText(QString text) {
    variablePagePool->ForEach(
        [&](VariablePageClass& page) { page.patchText = WithoutEntriesOf(page.patchText, text); });
    // The text must be in place before the rebuild, which reads the patch text of each page.
    patchText = std::move(text);
    variablePagePool->RebuildBindings();
    NextSequenceNumber(changeStamp);
    NextSequenceNumber(variablePagePool->changeStamp);
}

void VariablePageClass::OnRelease() {
    Release(variablePool);
    patchText.clear();
    bound = {};
}

QString VariablePageClass::Transfer(ShowFileStream& stream) {
    // What the page is bound to isn't stored; RebuildBindings draws it from the patch text.
    stream(name, items, reservedValue, patchText, Zeros{100});
    return stream.ErrorFor("variable");
}

VariablePageClass* MapVariablePageClass::FindPageByName(const QString& name) const {
    for (const Handle handle : orderedPages) {
        VariablePageClass* const page = Find(handle);
        if (page != nullptr && page->name == name) return page;
    }
    return nullptr;
}

Handle MapVariablePageClass::PageHandleAt(int position) const { return HandleAt(position, orderedPages); }
