#pragma once

#include <QTcpSocket>

/// A client of the API server, as an operator with a terminal would use it.
class ApiClient : public QTcpSocket {
  public:
    explicit ApiClient(int port) {
        connectToHost("127.0.0.1", static_cast<quint16>(port));
        if (waitForConnected(patienceMs)) greeting = ReadTo("API>");
    }
    void Type(const QByteArray& text) {
        write(text);
        flush();
    }
    QByteArray ReadTo(const QByteArray& end) {
        QByteArray text;
        while (!text.endsWith(end) && (bytesAvailable() > 0 || waitForReadyRead(patienceMs))) text += readAll();
        return text;
    }
    QByteArray Ask(const QByteArray& line) {
        Type(line + "\n");
        return ReadTo("API>");
    }

    QByteArray greeting;

  private:
    static constexpr int patienceMs = 20000;
};
