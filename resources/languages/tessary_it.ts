<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="it_IT">
<context>
    <name>EngineWindow</name>
    <message>
        <source>Close</source>
        <translation>Chiudi</translation>
    </message>
    <message>
        <source>Details</source>
        <translation>Dettagli</translation>
    </message>
    <message>
        <source>Engine</source>
        <translation>Motore</translation>
    </message>
    <message>
        <source>Hide</source>
        <translation>Nascondi</translation>
    </message>
    <message>
        <source>Select Network Interface</source>
        <translation>Seleziona interfaccia di rete</translation>
    </message>
</context>
<context>
    <name>GraphicsItemEditForm</name>
    <message>
        <source>Edit Properties</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>GraphicsItemIconButton</name>
    <message>
        <source>Delete</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>Macros</name>
    <message>
        <source>Macros that start each other were stopped</source>
        <translation>Le macro che si avviano a vicenda sono state fermate</translation>
    </message>
</context>
<context>
    <name>NicSelector</name>
    <message>
        <source>Cancel</source>
        <translation>Annulla</translation>
    </message>
    <message>
        <source>Choose an interface</source>
        <translation>Scegli un&apos;interfaccia</translation>
    </message>
    <message>
        <source>Choosing a network interface requires a restart
Please restart the software.</source>
        <translation>La scelta di un&apos;interfaccia di rete richiede un riavvio
Riavvia il software.</translation>
    </message>
    <message>
        <source>Network Interface</source>
        <translation>Interfaccia di rete</translation>
    </message>
    <message>
        <source>OK</source>
        <translation>OK</translation>
    </message>
    <message>
        <source>Restart Required!</source>
        <translation>Riavvio necessario!</translation>
    </message>
    <message>
        <source>The choice could not be stored.</source>
        <translation>Impossibile salvare la scelta.</translation>
    </message>
</context>
<context>
    <name>StatusDialog</name>
    <message>
        <source>Performance</source>
        <translation>Prestazioni</translation>
    </message>
</context>
<context>
    <name>qvengine_qt</name>
    <message>
        <source>Error initializing application</source>
        <translation>Errore di avvio dell&apos;applicazione</translation>
    </message>
    <message>
        <source>Hardware in Use</source>
        <translation>Hardware in uso</translation>
    </message>
    <message>
        <source>Program already running</source>
        <translation>Programma già in esecuzione</translation>
    </message>
</context>
</TS>
