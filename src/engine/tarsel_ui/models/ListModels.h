#pragma once

#include <QAbstractListModel>

#include "tarsel_ui/models/Records.h"

/// A list of records for the views. It tells them only of rows that differ, so an engine at rest costs no painting, and
/// a row that stays keeps its selection when others come and go. GUI thread only.
template <class Record>
class RecordListModel : public QAbstractListModel {
  public:
    /// The record of a row of such a model; null for any other index.
    static const Record* recordAt(const QModelIndex& index) {
        const auto* const model = dynamic_cast<const RecordListModel*>(index.model());
        return model == nullptr ? nullptr : &model->records_[static_cast<std::size_t>(index.row())];
    }

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(records_.size()); }
    QVariant data(const QModelIndex& index, int role) const override {
        return index.isValid() && role == Qt::DisplayRole ? recordAt(index)->displayText() : QVariant();
    }

    const std::vector<Record>& records() const { return records_; }
    void setRecords(std::vector<Record> records) {
        replaceMiddle(records);
        const auto first = std::ranges::mismatch(records_, records).in1 - records_.begin();
        if (first == std::ssize(records_)) return;
        const auto last =
            records_.rend() - std::mismatch(records_.rbegin(), records_.rend(), records.rbegin()).first - 1;
        records_ = std::move(records);
        emit dataChanged(index(int(first)), index(int(last)));
    }

  private:
    /// Between the rows at both ends whose keys stay, the old ones go and the new ones come.
    void replaceMiddle(const std::vector<Record>& records) {
        const auto isSame = [](const Record& a, const Record& b) { return a.key == b.key; };
        const int head = int(std::ranges::mismatch(records_, records, isSame).in1 - records_.begin());
        const auto ends =
            std::mismatch(records_.rbegin(), records_.rend() - head, records.rbegin(), records.rend() - head, isSame);
        const int tail = int(ends.first - records_.rbegin());
        if (const int end = rowCount() - tail; end > head) {
            beginRemoveRows({}, head, end - 1);
            records_.erase(records_.begin() + head, records_.begin() + end);
            endRemoveRows();
        }
        if (const int end = int(records.size()) - tail; end > head) {
            beginInsertRows({}, head, end - 1);
            records_.insert(records_.begin() + head, records.begin() + head, records.begin() + end);
            endInsertRows();
        }
    }

    std::vector<Record> records_;
};

using CueListMapProxy = RecordListModel<CueListRecord>;   ///< in the order of their handles
using CueListProxy = RecordListModel<CueProxy>;           ///< the cues of one list
using KX_UintFixtureMap = RecordListModel<FixtureProxy>;  ///< in the order of their numbers
using KX_OutputChannelMap = RecordListModel<OutputChannelProxy>;
