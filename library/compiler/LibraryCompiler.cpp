/*
 * Reads the library's files line by line and writes one stream: the vocabulary's record first,
 * then the types in the order they were read. A type looks up its maker and attributes while it is
 * read, so the files with those words must come before the files that use them.
 */
#include "LibraryCompiler.h"

#include <QFile>
#include <list>

#include "TypeSource.h"
#include "records/ShowFileStream.h"

namespace {
std::vector<SourceLine> ReadLines(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) throw SourceError{path + ": " + file.errorString()};
    std::vector<SourceLine> lines;
    int number = 0;
    while (!file.atEnd()) {
        // Blank lines and comments are dropped but still counted, so errors name the line as an
        // editor shows it.
        const SourceLine line(path, ++number, QString::fromUtf8(file.readLine()));
        if (!line.AtEnd()) lines.push_back(line);
    }
    return lines;
}

QByteArray Compile(const QStringList& files) {
    Vocabulary vocabulary;
    std::list<TypeSource> types;
    for (const QString& file : files) {
        bool isInType = false;
        for (SourceLine& line : ReadLines(file)) {
            if (line.TakeIf("type")) {
                const TypeSource& type = types.emplace_back(vocabulary, line);
                const auto isSame = [&](const TypeSource& other) { return other.handle() == type.handle(); };
                // The new type is already in the list and matches itself, so only a second match
                // is a clash.
                if (std::ranges::count_if(types, isSame) > 1) line.Fail("this number is taken");
                isInType = true;
            } else if (isInType ? !types.back().Read(line) : !vocabulary.Read(line)) {
                line.Fail(QString("\"%1\" is not understood").arg(line.Peek()));
            }
        }
    }
    vocabulary.Finish();
    ShowFileStream stream;
    vocabulary.library().WriteRecord(stream);
    for (TypeSource& type : types) type.Write(stream);
    return stream.written();
}
}  // namespace

QString CompileLibrary(const QStringList& files, QByteArray& library) {
    try {
        // The caller's bytes are replaced only once everything compiled; after an error they are
        // as before.
        library = Compile(files);
        return {};
    } catch (const SourceError& error) {
        return error.text;
    }
}
