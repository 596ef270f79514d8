#pragma once

#include "app/foundation/LinuxLock.h"

#include <algorithm>
#include <json/value.h>
#include <mutex>
#include <utility>
#include <vector>

/// Records of one kind in the order in which the server lists them. Any thread; hands out copies.
///
/// A predicate must not use the list that asks it.
template <class Record>
class RecordList {
public:
    void replace(std::vector<Record> records) {
        const std::lock_guard lock(m_lock);
        m_records = std::move(records);
    }

    void add(Record record) {
        const std::lock_guard lock(m_lock);
        m_records.push_back(std::move(record));
    }

    /// In place of the first record with the same id, or at the end.
    void upsert(Record record) {
        const std::lock_guard lock(m_lock);
        const auto old = findId(record.id);
        if (old == m_records.end())
            m_records.push_back(std::move(record));
        else
            *old = std::move(record);
    }

    void remove(int id) {
        const std::lock_guard lock(m_lock);
        const auto record = findId(id);
        if (record != m_records.end())
            m_records.erase(record);
    }

    void clear() { replace({}); }

    std::vector<Record> getAll() const {
        const std::lock_guard lock(m_lock);
        return m_records;
    }

    /// The first match; without one, a record as it is constructed.
    template <class Predicate>
    Record find(const Predicate& matches) const {
        const std::lock_guard lock(m_lock);
        const auto record = std::find_if(m_records.begin(), m_records.end(), matches);
        return record == m_records.end() ? Record() : *record;
    }

    template <class Predicate>
    bool contains(const Predicate& matches) const {
        const std::lock_guard lock(m_lock);
        return std::any_of(m_records.begin(), m_records.end(), matches);
    }

private:
    auto findId(int id) {
        return std::find_if(m_records.begin(), m_records.end(), [id](const Record& record) { return record.id == id; });
    }

    mutable LinuxLock m_lock;
    std::vector<Record> m_records; // guarded by m_lock
};

/// What `read` makes of each object in a JSON array. Other elements hold no record.
template <class Read>
auto readRecords(const Json::Value& array, const Read& read) {
    std::vector<decltype(read(array))> records;
    if (!array.isArray())
        return records;
    for (const Json::Value& element : array)
        if (element.isObject())
            records.push_back(read(element));
    return records;
}
