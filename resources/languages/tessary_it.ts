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
    <name>ConsoleWindow</name>
    <message>
        <source>Add Command Tile</source>
        <translation>Aggiungi tastiera</translation>
    </message>
    <message>
        <source>Add Cue List</source>
        <translation>Aggiungi lista di cue</translation>
    </message>
    <message>
        <source>Add Grid</source>
        <translation>Aggiungi griglia</translation>
    </message>
    <message>
        <source>Add Output Grid</source>
        <translation>Aggiungi griglia uscite</translation>
    </message>
    <message>
        <source>Add Slider Tile</source>
        <translation>Aggiungi cursori</translation>
    </message>
    <message>
        <source>Main</source>
        <translation>Principale</translation>
    </message>
    <message>
        <source>New Window</source>
        <translation>Nuova finestra</translation>
    </message>
</context>
<context>
    <name>CueListMapProxy</name>
    <message>
        <source>Cue List</source>
        <translation>Lista di cue</translation>
    </message>
</context>
<context>
    <name>DataLogDialog</name>
    <message>
        <source>Cancel</source>
        <translation>Annulla</translation>
    </message>
    <message>
        <source>Comparison</source>
        <translation>Confronto</translation>
    </message>
    <message>
        <source>Flicker Finder %1</source>
        <translation>Cerca sfarfallio %1</translation>
    </message>
    <message>
        <source>Num Channels</source>
        <translation>Numero canali</translation>
    </message>
    <message>
        <source>Ok</source>
        <translation>Ok</translation>
    </message>
    <message>
        <source>Start Chan</source>
        <translation>Primo canale</translation>
    </message>
    <message>
        <source>Stop</source>
        <translation>Ferma</translation>
    </message>
    <message>
        <source>Trigger Chan</source>
        <translation>Canale di avvio</translation>
    </message>
    <message>
        <source>Trigger Value</source>
        <translation>Valore di avvio</translation>
    </message>
</context>
<context>
    <name>EngineWindow</name>
    <message>
        <source>Close</source>
        <translation>Chiudi</translation>
    </message>
    <message>
        <source>Console Hardware Online </source>
        <translation>Hardware della console in linea </translation>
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
        <source>Log DMX</source>
        <translation>Registra DMX</translation>
    </message>
    <message>
        <source>No Hardware Detected </source>
        <translation>Nessun hardware rilevato </translation>
    </message>
    <message>
        <source>Output Levels</source>
        <translation>Livelli di uscita</translation>
    </message>
    <message>
        <source>Select Network Interface</source>
        <translation>Seleziona interfaccia di rete</translation>
    </message>
</context>
<context>
    <name>FacadeCore</name>
    <message>
        <source>
Creating default show.</source>
        <translation>
Creazione dello show predefinito.</translation>
    </message>
    <message>
        <source>
Opening previous show: %1</source>
        <translation>
Apertura dello show precedente: %1</translation>
    </message>
    <message>
        <source> (Copy)</source>
        <translation> (Copia)</translation>
    </message>
    <message>
        <source> Show file doesn&apos;t exist</source>
        <translation> Il file dello show non esiste</translation>
    </message>
    <message>
        <source> [cue where last changed]</source>
        <translation> [cue dell&apos;ultima modifica]</translation>
    </message>
    <message>
        <source> [current cue]</source>
        <translation> [cue corrente]</translation>
    </message>
    <message>
        <source> [library in cue where last changed]</source>
        <translation> [libreria nella cue dell&apos;ultima modifica]</translation>
    </message>
    <message>
        <source> [library in current cue]</source>
        <translation> [libreria nella cue corrente]</translation>
    </message>
    <message>
        <source> [memory at full]</source>
        <translation> [memoria al massimo]</translation>
    </message>
    <message>
        <source>All</source>
        <translation>Tutte</translation>
    </message>
    <message>
        <source>Blind</source>
        <translation>Cieco</translation>
    </message>
    <message>
        <source>Copy attributes from Light %1 to [Select lights]</source>
        <translation>Copia gli attributi dalla luce %1 a [Seleziona le luci]</translation>
    </message>
    <message>
        <source>DefaultShow</source>
        <translation>ShowPredefinito</translation>
    </message>
    <message>
        <source>Do you want to update the loaded item?</source>
        <translation>Aggiornare l&apos;elemento caricato?</translation>
    </message>
    <message>
        <source>Even</source>
        <translation>Pari</translation>
    </message>
    <message>
        <source>In Use</source>
        <translation>In uso</translation>
    </message>
    <message>
        <source>Intensity</source>
        <translation>Intensità</translation>
    </message>
    <message>
        <source>Item %1</source>
        <translation>Voce %1</translation>
    </message>
    <message>
        <source>Left Playback</source>
        <translation>Playback sinistro</translation>
    </message>
    <message>
        <source>Memory</source>
        <translation>Memoria</translation>
    </message>
    <message>
        <source>Memory %1</source>
        <translation>Memoria %1</translation>
    </message>
    <message>
        <source>No Filter</source>
        <translation>Nessun filtro</translation>
    </message>
    <message>
        <source>No Name</source>
        <translation>Senza nome</translation>
    </message>
    <message>
        <source>No Type</source>
        <translation>Nessun tipo</translation>
    </message>
    <message>
        <source>None</source>
        <translation>Nessuna</translation>
    </message>
    <message>
        <source>Not In Use</source>
        <translation>Non in uso</translation>
    </message>
    <message>
        <source>Odd</source>
        <translation>Dispari</translation>
    </message>
    <message>
        <source>Right Playback</source>
        <translation>Playback destro</translation>
    </message>
    <message>
        <source>Selected</source>
        <translation>Selezionate</translation>
    </message>
    <message>
        <source>Show File %1 Doesn&apos;t exist.</source>
        <translation>Il file dello show %1 non esiste.</translation>
    </message>
    <message>
        <source>Show Read Error: %1</source>
        <translation>Errore di lettura dello show: %1</translation>
    </message>
    <message>
        <source>Unable to copy %1</source>
        <translation>Impossibile copiare %1</translation>
    </message>
    <message>
        <source>Unable to move %1 aside</source>
        <translation>Impossibile spostare %1</translation>
    </message>
    <message>
        <source>_MOVED_</source>
        <translation>_SPOSTATO_</translation>
    </message>
</context>
<context>
    <name>FixtureGridView</name>
    <message>
        <source>Channel Number</source>
        <translation>Numero del canale</translation>
    </message>
    <message>
        <source>Color</source>
        <translation>Colore</translation>
    </message>
    <message>
        <source>Color Image</source>
        <translation>Immagine del colore</translation>
    </message>
    <message>
        <source>Gobo</source>
        <translation>Gobo</translation>
    </message>
    <message>
        <source>Intensity</source>
        <translation>Intensità</translation>
    </message>
    <message>
        <source>Intensity Image</source>
        <translation>Immagine dell&apos;intensità</translation>
    </message>
    <message>
        <source>Lens</source>
        <translation>Lente</translation>
    </message>
    <message>
        <source>Lens Image</source>
        <translation>Immagine della lente</translation>
    </message>
    <message>
        <source>Position</source>
        <translation>Posizione</translation>
    </message>
    <message>
        <source>Position Image</source>
        <translation>Immagine della posizione</translation>
    </message>
    <message>
        <source>Special</source>
        <translation>Speciale</translation>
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
    <name>MainWindow</name>
    <message>
        <source>Blind</source>
        <translation>Cieco</translation>
    </message>
    <message>
        <source>Connect</source>
        <translation>Connetti</translation>
    </message>
    <message>
        <source>Display Blind</source>
        <translation>Mostra in cieco</translation>
    </message>
    <message>
        <source>Display Live</source>
        <translation>Mostra dal vivo</translation>
    </message>
    <message>
        <source>Display Patch</source>
        <translation>Mostra patch</translation>
    </message>
    <message>
        <source>Full Screen</source>
        <translation>Schermo intero</translation>
    </message>
    <message>
        <source>Info</source>
        <translation>Info</translation>
    </message>
    <message>
        <source>KXI Tarsel</source>
        <translation>KXI Tarsel</translation>
    </message>
    <message>
        <source>Live</source>
        <translation>Dal vivo</translation>
    </message>
    <message>
        <source>Patch</source>
        <translation>Patch</translation>
    </message>
    <message>
        <source>Show item information</source>
        <translation>Mostra informazioni</translation>
    </message>
    <message>
        <source>View</source>
        <translation>Vista</translation>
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
    <name>PlaybackWidget</name>
    <message>
        <source>Cue List Actions</source>
        <translation>Comandi della lista di cue</translation>
    </message>
    <message>
        <source>GO</source>
        <translation>GO</translation>
    </message>
    <message>
        <source>RELEASE</source>
        <translation>RILASCIA</translation>
    </message>
    <message>
        <source>STOP/BACK</source>
        <translation>STOP/INDIETRO</translation>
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
