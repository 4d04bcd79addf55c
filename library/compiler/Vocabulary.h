#pragma once

#include <map>
#include <optional>
#include <vector>

#include "SourceLine.h"
#include "library/LibraryFileClass.h"

struct ModeWord {
    QString name;
    std::int32_t value = 0;  ///< by which attributes refer to it
};

/// An attribute as the library's text names it.
struct AttributeWord {
    std::uint32_t id = 0;
    QString name;
    std::int32_t group = 0;
    std::vector<ModeWord> modes;
    std::int32_t home = 0;
    std::int32_t step = 1000;
    /// On a channel that does several things, the attribute belongs to a mode of another one.
    std::uint32_t modeAttribute = 0;
    std::int32_t mode = 0;

    const ModeWord* FindMode(const QString& name) const;
};

/// The words with which fixture types are described: makers, attributes, modes, colours and gobos. It fills the tables
/// of the library from the lines that define them.
class Vocabulary {
  public:
    /// True when the line defines a word, or goes on with the definition before it.
    bool Read(SourceLine& line);
    /// After the last line: values that name words defined elsewhere.
    void Finish();

    const AttributeWord* FindAttribute(const QString& name) const;
    const AttributeWord& GetAttribute(std::uint32_t id) const;
    const std::vector<AttributeWord>& attributes() const { return attributes_; }
    const LibraryAttributeGroup& GetGroup(std::int32_t key) const { return groups_.at(key); }
    const std::map<std::int32_t, LibraryAttributeGroup>& groups() const { return groups_; }
    std::optional<std::uint32_t> FindMaker(const QString& name) const;
    /// What a slot of a wheel or a switch holds, as a reference to the library.
    std::optional<std::int32_t> FindSlotEntry(const AttributeWord& attribute, const QString& name) const;

    LibraryFileClass& library() { return library_; }

  private:
    void ReadVersion(SourceLine& line);
    void ReadMaker(SourceLine& line);
    void ReadGroup(SourceLine& line);
    void ReadAttribute(SourceLine& line);
    void ReadMode(SourceLine& line);
    void ReadColor(SourceLine& line);
    void ReadGels(SourceLine& line);
    void ReadGel(SourceLine& line);
    void ReadGobo(SourceLine& line);
    void AddColor(const SourceLine& line, int number, LibraryColorEntry color, const QString& light);

    /// A value of an attribute that waits for the other words.
    struct PendingValue {
        SourceLine line;
        std::size_t attribute;
        QString text;
        bool isHome;
    };
    std::int32_t Resolve(const PendingValue& pending) const;

    LibraryFileClass library_;
    std::map<std::int32_t, LibraryAttributeGroup> groups_;
    std::vector<AttributeWord> attributes_;
    std::vector<PendingValue> pending_;
    std::int32_t currentGroup_ = 0;
    QString gelMaker_;  ///< whose gels follow
    int gelBase_ = 0;
};
