/*
 * Compiles the text files in memory and replaces the library file only if that succeeds, so that
 * an error in the text leaves the old library untouched.
 */
#include <cstdio>

#include "LibraryCompiler.h"
#include "core/SafeFile.h"

/// library_compiler <library file> <text file>...
int main(int argc, char** argv) {
    QStringList files;
    for (int i = 1; i < argc; ++i) files += QString::fromLocal8Bit(argv[i]);
    if (files.size() < 2) {
        std::fputs("usage: library_compiler <library file> <text file>...\n", stderr);
        // Wrong usage returns 2, a failed compilation or write 1.
        return 2;
    }
    const QString target = files.takeFirst();
    QByteArray library;
    QString error = CompileLibrary(files, library);
    if (error.isEmpty() && !ReplaceFile(target, library)) error = "can't write " + target;
    if (error.isEmpty()) return 0;
    std::fprintf(stderr, "%s\n", error.toLocal8Bit().constData());
    return 1;
}
