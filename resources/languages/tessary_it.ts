<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="it_IT">
<context>
    <name>BaseSettingsPanel</name>
    <message>
        <source>Apply</source>
        <translation>Applica</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Annulla</translation>
    </message>
</context>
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
    <name>GraphicsItemColorControl</name>
    <message>
        <source>Rainbow</source>
        <translation>Arcobaleno</translation>
    </message>
    <message>
        <source>Rbw Mir L</source>
        <translation>Arc. spec. S</translation>
    </message>
    <message>
        <source>Rbw Mir R</source>
        <translation>Arc. spec. D</translation>
    </message>
    <message>
        <source>Single Color</source>
        <translation>Colore unico</translation>
    </message>
    <message>
        <source>Spread</source>
        <translation>Sfumatura</translation>
    </message>
</context>
<context>
    <name>GraphicsItemEditForm</name>
    <message>
        <source>Edit Properties</source>
        <translation>Modifica proprietà</translation>
    </message>
</context>
<context>
    <name>GraphicsItemHardwareTest</name>
    <message>
        <source>Factory Test</source>
        <translation>Test di fabbrica</translation>
    </message>
    <message>
        <source>Hardware Test</source>
        <translation>Test hardware</translation>
    </message>
    <message>
        <source>Touch all of the colors to start</source>
        <translation>Tocca tutti i colori per avviare</translation>
    </message>
</context>
<context>
    <name>GraphicsItemIconButton</name>
    <message>
        <source>Delete</source>
        <translation>Elimina</translation>
    </message>
</context>
<context>
    <name>GraphicsItemLevelWheel</name>
    <message>
        <source>FULL</source>
        <translation>MAX</translation>
    </message>
    <message>
        <source>OUT</source>
        <translation>ZERO</translation>
    </message>
</context>
<context>
    <name>GraphicsItemLibraryTool</name>
    <message>
        <source>%1 DMX Slot</source>
        <translation>%1 canale DMX</translation>
    </message>
    <message>
        <source>%1 DMX Slots</source>
        <translation>%1 canali DMX</translation>
    </message>
    <message>
        <source>Light Type</source>
        <translation>Tipo di luce</translation>
    </message>
    <message>
        <source>Manufacturer</source>
        <translation>Produttore</translation>
    </message>
</context>
<context>
    <name>GraphicsItemPlaylistItem</name>
    <message>
        <source>Delay %1</source>
        <translation>Ritardo %1</translation>
    </message>
    <message>
        <source>Follow</source>
        <translation>Segue</translation>
    </message>
    <message>
        <source>Follow %1</source>
        <translation>Segue %1</translation>
    </message>
</context>
<context>
    <name>GraphicsItemPositionControl</name>
    <message>
        <source>Bullseye</source>
        <translation>Bersaglio</translation>
    </message>
    <message>
        <source>Joystick</source>
        <translation>Joystick</translation>
    </message>
    <message>
        <source>Pan %1°</source>
        <translation>Pan %1°</translation>
    </message>
    <message>
        <source>Tilt %1°</source>
        <translation>Tilt %1°</translation>
    </message>
</context>
<context>
    <name>GraphicsItemShapeControl</name>
    <message>
        <source>EDGE</source>
        <translation>BORDO</translation>
    </message>
    <message>
        <source>IRIS</source>
        <translation>IRIDE</translation>
    </message>
    <message>
        <source>ZOOM</source>
        <translation>ZOOM</translation>
    </message>
</context>
<context>
    <name>GraphicsItem_IRGB</name>
    <message>
        <source>BLUE</source>
        <translation>BLU</translation>
    </message>
    <message>
        <source>GREEN</source>
        <translation>VERDE</translation>
    </message>
    <message>
        <source>INT</source>
        <translation>INT</translation>
    </message>
    <message>
        <source>RED</source>
        <translation>ROSSO</translation>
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
    <name>PanelUtility_DateTimeEditor</name>
    <message>
        <source>Cancel</source>
        <translation>Annulla</translation>
    </message>
    <message>
        <source>Ok</source>
        <translation>Ok</translation>
    </message>
    <message>
        <source>Title</source>
        <translation>Titolo</translation>
    </message>
</context>
<context>
    <name>PanelUtility_MessageBox</name>
    <message>
        <source>Accept</source>
        <translation>Accetta</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Annulla</translation>
    </message>
    <message>
        <source>No</source>
        <translation>No</translation>
    </message>
    <message>
        <source>OK</source>
        <translation>OK</translation>
    </message>
    <message>
        <source>Yes</source>
        <translation>Sì</translation>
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
