<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="it_IT">
<context>
    <name>ActionRows</name>
    <message>
        <source>Action</source>
        <translation>Azione</translation>
    </message>
    <message>
        <source>Action Type</source>
        <translation>Tipo di azione</translation>
    </message>
    <message>
        <source>Arg 1</source>
        <translation>Arg. 1</translation>
    </message>
    <message>
        <source>Arg 2</source>
        <translation>Arg. 2</translation>
    </message>
    <message>
        <source>Cue</source>
        <translation>Cue</translation>
    </message>
    <message>
        <source>Memory</source>
        <translation>Memoria</translation>
    </message>
    <message>
        <source>Memory Page</source>
        <translation>Pagina memorie</translation>
    </message>
    <message>
        <source>Midi Data</source>
        <translation>Dati MIDI</translation>
    </message>
    <message>
        <source>Mute</source>
        <translation>Silenzia</translation>
    </message>
    <message>
        <source>Muted</source>
        <translation>Silenziata</translation>
    </message>
    <message>
        <source>N/A</source>
        <translation>N/D</translation>
    </message>
    <message>
        <source>None</source>
        <translation>Nessuna</translation>
    </message>
    <message>
        <source>Playlist</source>
        <translation>Playlist</translation>
    </message>
    <message>
        <source>Room</source>
        <translation>Sala</translation>
    </message>
    <message>
        <source>Time</source>
        <translation>Tempo</translation>
    </message>
    <message>
        <source>Unmuted</source>
        <translation>Attiva</translation>
    </message>
    <message>
        <source>sACN Priority</source>
        <translation>Priorità sACN</translation>
    </message>
</context>
<context>
    <name>BasePanel</name>
    <message>
        <source>Cancel</source>
        <translation>Annulla</translation>
    </message>
    <message>
        <source>Down</source>
        <translation>Giù</translation>
    </message>
    <message>
        <source>OK</source>
        <translation>OK</translation>
    </message>
    <message>
        <source>Up</source>
        <translation>Su</translation>
    </message>
</context>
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
    <name>CueForm</name>
    <message>
        <source>Action</source>
        <translation>Azione</translation>
    </message>
    <message>
        <source>Cue %1</source>
        <translation>Cue %1</translation>
    </message>
    <message>
        <source>Follow On Immediately</source>
        <translation>Prosegui subito</translation>
    </message>
    <message>
        <source>Timecode</source>
        <translation>Timecode</translation>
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
    <name>CueRows</name>
    <message>
        <source>Basic Properties</source>
        <translation>Proprietà di base</translation>
    </message>
    <message>
        <source>Color Delay</source>
        <translation>Ritardo colore</translation>
    </message>
    <message>
        <source>Color Fade</source>
        <translation>Dissolvenza colore</translation>
    </message>
    <message>
        <source>Color Timing</source>
        <translation>Tempi colore</translation>
    </message>
    <message>
        <source>Cue</source>
        <translation>Cue</translation>
    </message>
    <message>
        <source>Delay</source>
        <translation>Ritardo</translation>
    </message>
    <message>
        <source>Down Delay</source>
        <translation>Ritardo in uscita</translation>
    </message>
    <message>
        <source>Down Fade</source>
        <translation>Dissolvenza in uscita</translation>
    </message>
    <message>
        <source>Down Time</source>
        <translation>Tempo di uscita</translation>
    </message>
    <message>
        <source>Fade</source>
        <translation>Dissolvenza</translation>
    </message>
    <message>
        <source>Follow</source>
        <translation>Segue</translation>
    </message>
    <message>
        <source>Follow On After Fade</source>
        <translation>Prosegui dopo la dissolvenza</translation>
    </message>
    <message>
        <source>Follow On Immediate</source>
        <translation>Prosegui subito</translation>
    </message>
    <message>
        <source>Follow On In Time</source>
        <translation>Prosegui a tempo</translation>
    </message>
    <message>
        <source>Follow Time</source>
        <translation>Tempo di attesa</translation>
    </message>
    <message>
        <source>Link</source>
        <translation>Collegamento</translation>
    </message>
    <message>
        <source>Name</source>
        <translation>Nome</translation>
    </message>
    <message>
        <source>Next Cue</source>
        <translation>Cue successivo</translation>
    </message>
    <message>
        <source>Pos/Col Times</source>
        <translation>Tempi pos./col.</translation>
    </message>
    <message>
        <source>Position Delay</source>
        <translation>Ritardo posizione</translation>
    </message>
    <message>
        <source>Position Fade</source>
        <translation>Dissolvenza posizione</translation>
    </message>
    <message>
        <source>Position Timing</source>
        <translation>Tempi posizione</translation>
    </message>
    <message>
        <source>Shape Delay</source>
        <translation>Ritardo forma</translation>
    </message>
    <message>
        <source>Shape Fade</source>
        <translation>Dissolvenza forma</translation>
    </message>
    <message>
        <source>Shape Times</source>
        <translation>Tempi forma</translation>
    </message>
    <message>
        <source>Shape Timing</source>
        <translation>Tempi forma</translation>
    </message>
    <message>
        <source>Time</source>
        <translation>Tempo</translation>
    </message>
    <message>
        <source>Wait for Go</source>
        <translation>Attendi Go</translation>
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
    <name>DoneAndCancel</name>
    <message>
        <source>Cancel</source>
        <translation>Annulla</translation>
    </message>
    <message>
        <source>Done</source>
        <translation>Fatto</translation>
    </message>
</context>
<context>
    <name>EncoderPageSelectToolStrip</name>
    <message>
        <source>Attribute Bank</source>
        <translation>Banco attributi</translation>
    </message>
    <message>
        <source>Encoder Bank</source>
        <translation>Banco encoder</translation>
    </message>
    <message>
        <source>Wheel Bank</source>
        <translation>Banco rotelle</translation>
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
        <source>Second Window</source>
        <translation>Seconda finestra</translation>
    </message>
    <message>
        <source>Select Network Interface</source>
        <translation>Seleziona interfaccia di rete</translation>
    </message>
</context>
<context>
    <name>ExistsDialog</name>
    <message>
        <source>Cancel</source>
        <translation>Annulla</translation>
    </message>
    <message>
        <source>Existing Item</source>
        <translation>elemento esistente</translation>
    </message>
    <message>
        <source>Item Exists. What would you like to do?</source>
        <translation>L&apos;elemento esiste già. Cosa vuoi fare?</translation>
    </message>
    <message>
        <source>Replace</source>
        <translation>Sostituisci</translation>
    </message>
    <message>
        <source>Update</source>
        <translation>Aggiorna</translation>
    </message>
</context>
<context>
    <name>FacadeCore</name>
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
        <source> [cue where last changed]</source>
        <translation> [cue dell&apos;ultima modifica]</translation>
    </message>
    <message>
        <source> [current cue]</source>
        <translation> [cue corrente]</translation>
    </message>
    <message>
        <source> [library in cue where last changed]</source>
        <translation> [libreria nel cue dell&apos;ultima modifica]</translation>
    </message>
    <message>
        <source> [library in current cue]</source>
        <translation> [libreria nel cue corrente]</translation>
    </message>
    <message>
        <source> [memory at full]</source>
        <translation> [memoria al massimo]</translation>
    </message>
    <message>
        <source>%1 is not a fixture library.</source>
        <translation>%1 non è una libreria di apparecchi.</translation>
    </message>
    <message>
        <source>%1 is the current show. Please choose another name.</source>
        <translation>%1 è lo show corrente. Scegli un altro nome.</translation>
    </message>
    <message>
        <source>After Sunrise</source>
        <translation>Dopo l&apos;alba</translation>
    </message>
    <message>
        <source>After Sunset</source>
        <translation>Dopo il tramonto</translation>
    </message>
    <message>
        <source>All</source>
        <translation>Tutte</translation>
    </message>
    <message>
        <source>At Sunrise</source>
        <translation>All&apos;alba</translation>
    </message>
    <message>
        <source>At Sunset</source>
        <translation>Al tramonto</translation>
    </message>
    <message>
        <source>At Time</source>
        <translation>All&apos;ora</translation>
    </message>
    <message>
        <source>Attribute</source>
        <translation>Attributo</translation>
    </message>
    <message>
        <source>Before Sunrise</source>
        <translation>Prima dell&apos;alba</translation>
    </message>
    <message>
        <source>Before Sunset</source>
        <translation>Prima del tramonto</translation>
    </message>
    <message>
        <source>Blind</source>
        <translation>Blind</translation>
    </message>
    <message>
        <source>Color</source>
        <translation>Colore</translation>
    </message>
    <message>
        <source>Copy attributes from Light %1 to [Select lights]</source>
        <translation>Copia gli attributi dalla luce %1 a [Seleziona le luci]</translation>
    </message>
    <message>
        <source>Cues</source>
        <translation>Cue</translation>
    </message>
    <message>
        <source>DMX Input</source>
        <translation>Ingresso DMX</translation>
    </message>
    <message>
        <source>Default</source>
        <translation>Predefinito</translation>
    </message>
    <message>
        <source>DefaultShow</source>
        <translation>ShowPredefinito</translation>
    </message>
    <message>
        <source>Desk Lock</source>
        <translation>Blocco banco</translation>
    </message>
    <message>
        <source>Dimmer</source>
        <translation>Dimmer</translation>
    </message>
    <message>
        <source>Do you want to update the loaded item?</source>
        <translation>Aggiornare l&apos;elemento caricato?</translation>
    </message>
    <message>
        <source>Effect</source>
        <translation>Effetto</translation>
    </message>
    <message>
        <source>Even</source>
        <translation>Pari</translation>
    </message>
    <message>
        <source>File</source>
        <translation>File</translation>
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
        <source>Libraries and Groups</source>
        <translation>Librerie e gruppi</translation>
    </message>
    <message>
        <source>Library</source>
        <translation>Libreria</translation>
    </message>
    <message>
        <source>Light</source>
        <translation>Luce</translation>
    </message>
    <message>
        <source>Light %1</source>
        <translation>Luce %1</translation>
    </message>
    <message>
        <source>Light Information</source>
        <translation>Informazioni sulla luce</translation>
    </message>
    <message>
        <source>Lights</source>
        <translation>Luci</translation>
    </message>
    <message>
        <source>Lock</source>
        <translation>Blocca</translation>
    </message>
    <message>
        <source>Lock Information</source>
        <translation>Informazioni sui blocchi</translation>
    </message>
    <message>
        <source>Media Information</source>
        <translation>Informazioni sui media</translation>
    </message>
    <message>
        <source>Memories</source>
        <translation>Memorie</translation>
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
        <source>NSB</source>
        <translation>NSB</translation>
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
        <source>No locked lights</source>
        <translation>Nessuna luce bloccata</translation>
    </message>
    <message>
        <source>No media</source>
        <translation>Nessun media</translation>
    </message>
    <message>
        <source>No selected lights</source>
        <translation>Nessuna luce selezionata</translation>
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
        <source>Playlist</source>
        <translation>Playlist</translation>
    </message>
    <message>
        <source>Playlists</source>
        <translation>Playlist</translation>
    </message>
    <message>
        <source>Position</source>
        <translation>Posizione</translation>
    </message>
    <message>
        <source>Programmer</source>
        <translation>Programmatore</translation>
    </message>
    <message>
        <source>Recorded Cues</source>
        <translation>Cue registrati</translation>
    </message>
    <message>
        <source>Recorded Groups</source>
        <translation>Gruppi registrati</translation>
    </message>
    <message>
        <source>Recorded Libraries</source>
        <translation>Librerie registrate</translation>
    </message>
    <message>
        <source>Recorded Memories</source>
        <translation>Memorie registrate</translation>
    </message>
    <message>
        <source>Right Playback</source>
        <translation>Playback destro</translation>
    </message>
    <message>
        <source>Saving a copy of the show failed: %1</source>
        <translation>Impossibile salvare una copia dello show: %1</translation>
    </message>
    <message>
        <source>Selected</source>
        <translation>Selezionate</translation>
    </message>
    <message>
        <source>Show</source>
        <translation>Show</translation>
    </message>
    <message>
        <source>Show File %1 Doesn&apos;t exist.</source>
        <translation>Il file dello show %1 non esiste.</translation>
    </message>
    <message>
        <source>Show Information</source>
        <translation>Informazioni sullo show</translation>
    </message>
    <message>
        <source>Show Read Error: %1</source>
        <translation>Errore di lettura dello show: %1</translation>
    </message>
    <message>
        <source>Source</source>
        <translation>Origine</translation>
    </message>
    <message>
        <source>Source Item</source>
        <translation>Elemento di origine</translation>
    </message>
    <message>
        <source>System</source>
        <translation>Sistema</translation>
    </message>
    <message>
        <source>Tech Lock</source>
        <translation>Blocco tecnico</translation>
    </message>
    <message>
        <source>The logs could not be saved: %1</source>
        <translation>Impossibile salvare i log: %1</translation>
    </message>
    <message>
        <source>Timecode</source>
        <translation>Timecode</translation>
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
        <source>Unknown</source>
        <translation>Sconosciuta</translation>
    </message>
    <message>
        <source>Value</source>
        <translation>Valore</translation>
    </message>
    <message>
        <source>Yes</source>
        <translation>Sì</translation>
    </message>
    <message>
        <source>_MOVED_</source>
        <translation>_SPOSTATO_</translation>
    </message>
    <message>
        <source>
Show File could not be opened.
Running default show.
</source>
        <translation>
Impossibile aprire il file dello show.
È in esecuzione lo show predefinito.
</translation>
    </message>
    <message>
        <source>
A corrupt Show file was found. It can not be opened.
Please load a previous version.</source>
        <translation>
Il file dello show è danneggiato e non può essere aperto.
Carica una versione precedente.</translation>
    </message>
    <message>
        <source>Unsaved changes from %1 are in
%2</source>
        <translation>Le modifiche non salvate del %1 sono in
%2</translation>
    </message>
    <message>
        <source>Bring what you have set behind the pin on stage, or release it first.</source>
        <translation>Porti prima in scena ciò che ha impostato dietro la puntina, o lo rilasci.</translation>
    </message>
    <message>
        <source>There is nothing to store.</source>
        <translation>Non c&apos;è nulla da memorizzare.</translation>
    </message>
    <message>
        <source>This playlist or page is locked.</source>
        <translation>Questa playlist o pagina è bloccata.</translation>
    </message>
    <message>
        <source>There is no place to record to.</source>
        <translation>Non c&apos;è posto per la registrazione.</translation>
    </message>
    <message>
        <source>This item was deleted meanwhile.</source>
        <translation>Questo elemento è stato eliminato nel frattempo.</translation>
    </message>
    <message>
        <source>The changes are in %1</source>
        <translation>Le modifiche sono in %1</translation>
    </message>
    <message>
        <source>Group</source>
        <translation>Gruppo</translation>
    </message>
    <message>
        <source>Colour</source>
        <translation>Colore</translation>
    </message>
    <message>
        <source>Shape</source>
        <translation>Forma</translation>
    </message>
    <message>
        <source>The main console has sent its show, which replaces the one here.</source>
        <translation>La console principale ha inviato il suo show, che sostituisce quello aperto qui.</translation>
    </message>
    <message>
        <source>Lights whose types are in no fixture library here: %1
Install theirs by Setup, Software, Update Fixtures.</source>
        <translation>Luci i cui tipi non sono in nessuna libreria di fixture presente: %1
Installare la loro con Impostazioni, Software, Aggiorna libreria.</translation>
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
        <translation>OFF</translation>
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
        <translation>Rit. %1</translation>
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
    <name>GroupSelectToolStrip</name>
    <message>
        <source>Above 0%</source>
        <translation>Sopra 0%</translation>
    </message>
    <message>
        <source>All</source>
        <translation>Tutte</translation>
    </message>
    <message>
        <source>Captured</source>
        <translation>Catturate</translation>
    </message>
    <message>
        <source>Dynamic Tools</source>
        <translation>Strumenti dinamici</translation>
    </message>
    <message>
        <source>Even</source>
        <translation>Pari</translation>
    </message>
    <message>
        <source>Group</source>
        <translation>Gruppo</translation>
    </message>
    <message>
        <source>Invert</source>
        <translation>Inverti</translation>
    </message>
    <message>
        <source>More</source>
        <translation>Altro</translation>
    </message>
    <message>
        <source>None</source>
        <translation>Nessuna</translation>
    </message>
    <message>
        <source>Odd</source>
        <translation>Dispari</translation>
    </message>
    <message>
        <source>Randomize</source>
        <translation>Mescola</translation>
    </message>
    <message>
        <source>Recently Selected</source>
        <translation>Selezioni recenti</translation>
    </message>
    <message>
        <source>RemDim</source>
        <translation>RemDim</translation>
    </message>
    <message>
        <source>Select</source>
        <translation>Seleziona</translation>
    </message>
    <message>
        <source>Select By Type</source>
        <translation>Seleziona per tipo</translation>
    </message>
    <message>
        <source>User Groups</source>
        <translation>Gruppi utente</translation>
    </message>
</context>
<context>
    <name>Library</name>
    <message>
        <source>Amber</source>
        <translation>Ambra</translation>
    </message>
    <message>
        <source>Angle Bottom</source>
        <translation>Angolo basso</translation>
    </message>
    <message>
        <source>Angle Left</source>
        <translation>Angolo sin.</translation>
    </message>
    <message>
        <source>Angle Right</source>
        <translation>Angolo destro</translation>
    </message>
    <message>
        <source>Angle Top</source>
        <translation>Angolo alto</translation>
    </message>
    <message>
        <source>Arc</source>
        <translation>Arco</translation>
    </message>
    <message>
        <source>Beam</source>
        <translation>Fascio</translation>
    </message>
    <message>
        <source>CMY</source>
        <translation>CMY</translation>
    </message>
    <message>
        <source>CTO</source>
        <translation>CTO</translation>
    </message>
    <message>
        <source>Cold White</source>
        <translation>Bianco freddo</translation>
    </message>
    <message>
        <source>Color A</source>
        <translation>Colore A</translation>
    </message>
    <message>
        <source>Color B</source>
        <translation>Colore B</translation>
    </message>
    <message>
        <source>Color C</source>
        <translation>Colore C</translation>
    </message>
    <message>
        <source>Color Index</source>
        <translation>Colore fisso</translation>
    </message>
    <message>
        <source>Color Mix</source>
        <translation>Miscela colori</translation>
    </message>
    <message>
        <source>Color Space</source>
        <translation>Spazio colore</translation>
    </message>
    <message>
        <source>Color Speed</source>
        <translation>Velocità colore</translation>
    </message>
    <message>
        <source>Color Spin 2</source>
        <translation>Rotaz. colori 2</translation>
    </message>
    <message>
        <source>Color Spin</source>
        <translation>Rotaz. colori</translation>
    </message>
    <message>
        <source>Color Temp</source>
        <translation>Temp. colore</translation>
    </message>
    <message>
        <source>Color Wheel 2</source>
        <translation>Ruota colori 2</translation>
    </message>
    <message>
        <source>Color Wheel Mode 2</source>
        <translation>Modo ruota colori 2</translation>
    </message>
    <message>
        <source>Color Wheel Mode</source>
        <translation>Modo ruota colori</translation>
    </message>
    <message>
        <source>Color Wheel</source>
        <translation>Ruota colori</translation>
    </message>
    <message>
        <source>Color</source>
        <translation>Colore</translation>
    </message>
    <message>
        <source>Control</source>
        <translation>Controllo</translation>
    </message>
    <message>
        <source>Edge</source>
        <translation>Bordo</translation>
    </message>
    <message>
        <source>Emitter Mix</source>
        <translation>Miscela emettitori</translation>
    </message>
    <message>
        <source>Emitters</source>
        <translation>Emettitori</translation>
    </message>
    <message>
        <source>Fan</source>
        <translation>Ventola</translation>
    </message>
    <message>
        <source>Frost</source>
        <translation>Frost</translation>
    </message>
    <message>
        <source>Gobo 2</source>
        <translation>Gobo 2</translation>
    </message>
    <message>
        <source>Gobo Index 2</source>
        <translation>Posizione gobo 2</translation>
    </message>
    <message>
        <source>Gobo Index</source>
        <translation>Posizione gobo</translation>
    </message>
    <message>
        <source>Gobo Mode 2</source>
        <translation>Modo gobo 2</translation>
    </message>
    <message>
        <source>Gobo Mode</source>
        <translation>Modo gobo</translation>
    </message>
    <message>
        <source>Gobo Rotate 2</source>
        <translation>Rotaz. gobo 2</translation>
    </message>
    <message>
        <source>Gobo Rotate</source>
        <translation>Rotaz. gobo</translation>
    </message>
    <message>
        <source>Gobo Spin 2</source>
        <translation>Giro gobo 2</translation>
    </message>
    <message>
        <source>Gobo Spin</source>
        <translation>Giro gobo</translation>
    </message>
    <message>
        <source>Gobo</source>
        <translation>Gobo</translation>
    </message>
    <message>
        <source>HSL Turned</source>
        <translation>HSL inverso</translation>
    </message>
    <message>
        <source>HSL</source>
        <translation>HSL</translation>
    </message>
    <message>
        <source>HSV Long</source>
        <translation>HSV lungo</translation>
    </message>
    <message>
        <source>HSV Short</source>
        <translation>HSV breve</translation>
    </message>
    <message>
        <source>Haze</source>
        <translation>Nebbia</translation>
    </message>
    <message>
        <source>In</source>
        <translation>Inserito</translation>
    </message>
    <message>
        <source>Intensity</source>
        <translation>Intensità</translation>
    </message>
    <message>
        <source>Iris</source>
        <translation>Iride</translation>
    </message>
    <message>
        <source>Lamp Off</source>
        <translation>Lampada spenta</translation>
    </message>
    <message>
        <source>Lamp On</source>
        <translation>Lampada accesa</translation>
    </message>
    <message>
        <source>Lime</source>
        <translation>Lime</translation>
    </message>
    <message>
        <source>No Function</source>
        <translation>Nessuna funzione</translation>
    </message>
    <message>
        <source>Out</source>
        <translation>Escluso</translation>
    </message>
    <message>
        <source>Pan</source>
        <translation>Pan</translation>
    </message>
    <message>
        <source>Position Path</source>
        <translation>Percorso</translation>
    </message>
    <message>
        <source>Position Speed</source>
        <translation>Velocità pos.</translation>
    </message>
    <message>
        <source>Position</source>
        <translation>Posizione</translation>
    </message>
    <message>
        <source>Prism Rotate</source>
        <translation>Rotaz. prisma</translation>
    </message>
    <message>
        <source>Prism</source>
        <translation>Prisma</translation>
    </message>
    <message>
        <source>RGB</source>
        <translation>RGB</translation>
    </message>
    <message>
        <source>Reset</source>
        <translation>Reset</translation>
    </message>
    <message>
        <source>Separate</source>
        <translation>Separati</translation>
    </message>
    <message>
        <source>Shutter Rotation</source>
        <translation>Rotaz. lame</translation>
    </message>
    <message>
        <source>Shutters</source>
        <translation>Lame</translation>
    </message>
    <message>
        <source>Straight</source>
        <translation>Dritto</translation>
    </message>
    <message>
        <source>Strobe Length</source>
        <translation>Durata strobo</translation>
    </message>
    <message>
        <source>Strobe</source>
        <translation>Strobo</translation>
    </message>
    <message>
        <source>Thrust Bottom</source>
        <translation>Lama bassa</translation>
    </message>
    <message>
        <source>Thrust Left</source>
        <translation>Lama sinistra</translation>
    </message>
    <message>
        <source>Thrust Right</source>
        <translation>Lama destra</translation>
    </message>
    <message>
        <source>Thrust Top</source>
        <translation>Lama alta</translation>
    </message>
    <message>
        <source>Tilt</source>
        <translation>Tilt</translation>
    </message>
    <message>
        <source>UV</source>
        <translation>UV</translation>
    </message>
    <message>
        <source>Warm Dimming</source>
        <translation>Dimming caldo</translation>
    </message>
    <message>
        <source>Warm White</source>
        <translation>Bianco caldo</translation>
    </message>
    <message>
        <source>White</source>
        <translation>Bianco</translation>
    </message>
    <message>
        <source>With Color</source>
        <translation>Con il colore</translation>
    </message>
    <message>
        <source>Zoom</source>
        <translation>Zoom</translation>
    </message>
    <message>
        <source>Ballyhoo</source>
        <translation>Ballyhoo</translation>
    </message>
    <message>
        <source>Can Can</source>
        <translation>CanCan</translation>
    </message>
    <message>
        <source>Circle</source>
        <translation>Cerchio</translation>
    </message>
    <message>
        <source>Color Step</source>
        <translation>Passo colore</translation>
    </message>
    <message>
        <source>Flash Off</source>
        <translation>Lampo spento</translation>
    </message>
    <message>
        <source>Flash On</source>
        <translation>Lampo acceso</translation>
    </message>
    <message>
        <source>Marquee</source>
        <translation>Rincorsa</translation>
    </message>
    <message>
        <source>Pan Can</source>
        <translation>PanCan</translation>
    </message>
    <message>
        <source>Rainbow</source>
        <translation>Arcobaleno</translation>
    </message>
    <message>
        <source>Twinkle</source>
        <translation>Scintillio</translation>
    </message>
    <message>
        <source>Wave</source>
        <translation>Onda</translation>
    </message>
    <message>
        <source>Rate</source>
        <translation>Velocità</translation>
    </message>
    <message>
        <source>Size</source>
        <translation>Ampiezza</translation>
    </message>
    <message>
        <source>Offset</source>
        <translation>Sfasamento</translation>
    </message>
    <message>
        <source>Repeat</source>
        <translation>Ripetizioni</translation>
    </message>
    <message>
        <source>Block Size</source>
        <translation>Blocco</translation>
    </message>
    <message>
        <source>Up-Fade</source>
        <translation>Salita</translation>
    </message>
    <message>
        <source>Down</source>
        <translation>Discesa</translation>
    </message>
    <message>
        <source>Goto</source>
        <translation>Vai a</translation>
    </message>
    <message>
        <source>Pause</source>
        <translation>Pausa</translation>
    </message>
    <message>
        <source>Go</source>
        <translation>Go</translation>
    </message>
    <message>
        <source>Release All</source>
        <translation>Rilascia tutto</translation>
    </message>
    <message>
        <source>Release</source>
        <translation>Rilascia</translation>
    </message>
    <message>
        <source>Bump On</source>
        <translation>Bump premuto</translation>
    </message>
    <message>
        <source>Bump Off</source>
        <translation>Bump rilasciato</translation>
    </message>
    <message>
        <source>Outputs</source>
        <translation>Uscite</translation>
    </message>
    <message>
        <source>Reboot</source>
        <translation>Riavvia</translation>
    </message>
    <message>
        <source>Power Off</source>
        <translation>Spegni</translation>
    </message>
    <message>
        <source>sACN Priority</source>
        <translation>Priorità sACN</translation>
    </message>
    <message>
        <source>Send Midi</source>
        <translation>Invia MIDI</translation>
    </message>
    <message>
        <source>Pellix Lockout</source>
        <translation>Blocco Pellix</translation>
    </message>
    <message>
        <source>Release Locks</source>
        <translation>Rilascia blocchi</translation>
    </message>
    <message>
        <source>Release Lights</source>
        <translation>Rilascia luci</translation>
    </message>
    <message>
        <source>Memory Blackout</source>
        <translation>Blackout memorie</translation>
    </message>
    <message>
        <source>Stop All Effects</source>
        <translation>Ferma tutti gli effetti</translation>
    </message>
    <message>
        <source>Reset Timecode</source>
        <translation>Azzera timecode</translation>
    </message>
    <message>
        <source>Pause Timecode</source>
        <translation>Pausa timecode</translation>
    </message>
    <message>
        <source>Start Timecode</source>
        <translation>Avvia timecode</translation>
    </message>
    <message>
        <source>Station Mute</source>
        <translation>Muto stazioni</translation>
    </message>
    <message>
        <source>on/off</source>
        <translation>attivo/spento</translation>
    </message>
    <message>
        <source>off/on</source>
        <translation>spento/attivo</translation>
    </message>
    <message>
        <source>on</source>
        <translation>attivo</translation>
    </message>
    <message>
        <source>off</source>
        <translation>spento</translation>
    </message>
    <message>
        <source>enable/disable</source>
        <translation>abilita/disabilita</translation>
    </message>
    <message>
        <source>enable</source>
        <translation>abilita</translation>
    </message>
    <message>
        <source>disable</source>
        <translation>disabilita</translation>
    </message>
    <message>
        <source>Clock</source>
        <translation>Orologio</translation>
    </message>
    <message>
        <source>Internal 1</source>
        <translation>Interno 1</translation>
    </message>
    <message>
        <source>Internal 2</source>
        <translation>Interno 2</translation>
    </message>
    <message>
        <source>Internal 3</source>
        <translation>Interno 3</translation>
    </message>
</context>
<context>
    <name>LibraryPageSelectToolStrip</name>
    <message>
        <source>Color</source>
        <translation>Colore</translation>
    </message>
    <message>
        <source>Library Page Select</source>
        <translation>Selezione pagina libreria</translation>
    </message>
    <message>
        <source>Position</source>
        <translation>Posizione</translation>
    </message>
    <message>
        <source>Select Library Page</source>
        <translation>Pagina libreria</translation>
    </message>
    <message>
        <source>Shape</source>
        <translation>Forma</translation>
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
        <translation>Blind</translation>
    </message>
    <message>
        <source>Connect</source>
        <translation>Connetti</translation>
    </message>
    <message>
        <source>Display Blind</source>
        <translation>Mostra in blind</translation>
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
    <name>MemoryForm</name>
    <message>
        <source>Action %1</source>
        <translation>Azione %1</translation>
    </message>
    <message>
        <source>Base Properties</source>
        <translation>Proprietà di base</translation>
    </message>
    <message>
        <source>Bump Off</source>
        <translation>Bump in uscita</translation>
    </message>
    <message>
        <source>Bump Off Delay</source>
        <translation>Ritardo di spegnimento</translation>
    </message>
    <message>
        <source>Bump On</source>
        <translation>Bump in entrata</translation>
    </message>
    <message>
        <source>Down Through</source>
        <translation>Scende sotto</translation>
    </message>
    <message>
        <source>No Memory Selected</source>
        <translation>Nessuna memoria selezionata</translation>
    </message>
    <message>
        <source>Off Value</source>
        <translation>Lascia il valore</translation>
    </message>
    <message>
        <source>On Value</source>
        <translation>Raggiunge il valore</translation>
    </message>
    <message>
        <source>Pass Through</source>
        <translation>Attraversa</translation>
    </message>
    <message>
        <source>Priority</source>
        <translation>Priorità</translation>
    </message>
    <message>
        <source>Trigger</source>
        <translation>Innesco</translation>
    </message>
    <message>
        <source>Up Through</source>
        <translation>Sale oltre</translation>
    </message>
    <message>
        <source>Value</source>
        <translation>Valore</translation>
    </message>
    <message>
        <source>Value Change</source>
        <translation>Cambio di valore</translation>
    </message>
</context>
<context>
    <name>MemoryPageSelectToolStrip</name>
    <message>
        <source>Memory Page</source>
        <translation>Pagina memorie</translation>
    </message>
    <message>
        <source>Memory Page Select</source>
        <translation>Selezione pagina memorie</translation>
    </message>
    <message>
        <source>More</source>
        <translation>Altro</translation>
    </message>
</context>
<context>
    <name>MemoryRows</name>
    <message>
        <source>Timing</source>
        <translation>Tempi</translation>
    </message>
    <message>
        <source>Name</source>
        <translation>Nome</translation>
    </message>
    <message>
        <source>Memory</source>
        <translation>Memoria</translation>
    </message>
    <message>
        <source>Bump</source>
        <translation>Bump</translation>
    </message>
    <message>
        <source>Bump Mode</source>
        <translation>Modo del bump</translation>
    </message>
    <message>
        <source>Momentary</source>
        <translation>Momentaneo</translation>
    </message>
    <message>
        <source>Disabled</source>
        <translation>Disattivato</translation>
    </message>
    <message>
        <source>Toggle</source>
        <translation>Interruttore</translation>
    </message>
    <message>
        <source>Radio</source>
        <translation>Radio</translation>
    </message>
    <message>
        <source>Timed</source>
        <translation>A tempo</translation>
    </message>
    <message>
        <source>Radio Group</source>
        <translation>Gruppo radio</translation>
    </message>
    <message>
        <source>Bump On</source>
        <translation>Bump in entrata</translation>
    </message>
    <message>
        <source>Bump Off</source>
        <translation>Bump in uscita</translation>
    </message>
</context>
<context>
    <name>MixedModePlayToolStrip</name>
    <message>
        <source>Button
Page</source>
        <translation>Pagina
pulsanti</translation>
    </message>
    <message>
        <source>L Playlist</source>
        <translation>Playlist sx</translation>
    </message>
    <message>
        <source>Memory
Page</source>
        <translation>Pagina
memorie</translation>
    </message>
    <message>
        <source>Mixed Mode</source>
        <translation>Modo misto</translation>
    </message>
    <message>
        <source>R Playlist</source>
        <translation>Playlist dx</translation>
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
    <name>PanelCommon_FilterSelector</name>
    <message>
        <source>Cancel</source>
        <translation>Annulla</translation>
    </message>
    <message>
        <source>Global</source>
        <translation>Globale</translation>
    </message>
    <message>
        <source>Ok</source>
        <translation>Ok</translation>
    </message>
    <message>
        <source>Room</source>
        <translation>Sala</translation>
    </message>
    <message>
        <source>Work Space</source>
        <translation>Spazio di lavoro</translation>
    </message>
</context>
<context>
    <name>PanelCommon_PageSelector</name>
    <message>
        <source>Add List</source>
        <translation>Nuova playlist</translation>
    </message>
    <message>
        <source>Add Page</source>
        <translation>Nuova pagina</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Annulla</translation>
    </message>
    <message>
        <source>Copy</source>
        <translation>Copia</translation>
    </message>
    <message>
        <source>Done</source>
        <translation>Fatto</translation>
    </message>
    <message>
        <source>Label</source>
        <translation>Etichetta</translation>
    </message>
    <message>
        <source>Locked for editing</source>
        <translation>Modifiche bloccate</translation>
    </message>
    <message>
        <source>Name</source>
        <translation>Nome</translation>
    </message>
    <message>
        <source>Properties</source>
        <translation>Proprietà</translation>
    </message>
    <message>
        <source>Release Time</source>
        <translation>Tempo di rilascio</translation>
    </message>
    <message>
        <source>Reset to start on release</source>
        <translation>Torna all&apos;inizio al rilascio</translation>
    </message>
    <message>
        <source>Run at Startup</source>
        <translation>Esegui all&apos;avvio</translation>
    </message>
    <message>
        <source>Time</source>
        <translation>Tempo</translation>
    </message>
    <message>
        <source>no</source>
        <translation>no</translation>
    </message>
    <message>
        <source>yes</source>
        <translation>sì</translation>
    </message>
    <message>
        <source>Are you sure you want to delete %1 and all its cues?
This can not be undone.</source>
        <translation>Vuoi davvero eliminare %1 con tutti i suoi cue?
L&apos;operazione non è annullabile.</translation>
    </message>
</context>
<context>
    <name>PanelCommon_PinFadeTimeSelector</name>
    <message>
        <source>Edit Pin Crossfade Time.</source>
        <translation>Modifica il tempo di dissolvenza del Pin.</translation>
    </message>
    <message>
        <source>Ok</source>
        <translation>Ok</translation>
    </message>
    <message>
        <source>Pin</source>
        <translation>Fissa</translation>
    </message>
    <message>
        <source>Pin Crossfade Time</source>
        <translation>Tempo di dissolvenza del Pin</translation>
    </message>
</context>
<context>
    <name>PanelManual_AerialView</name>
    <message>
        <source>%1 to %2</source>
        <translation>da %1 a %2</translation>
    </message>
</context>
<context>
    <name>PanelManual_ConfirmReleaseDialog</name>
    <message>
        <source>Are you sure?</source>
        <translation>Confermi?</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Annulla</translation>
    </message>
    <message>
        <source>It may get dark.</source>
        <translation>Potrebbe fare buio.</translation>
    </message>
    <message>
        <source>OK</source>
        <translation>OK</translation>
    </message>
    <message>
        <source>Rel. All</source>
        <translation>Ril. tutto</translation>
    </message>
    <message>
        <source>Release All will turn everything off.</source>
        <translation>Rilascia tutto spegnerà ogni cosa.</translation>
    </message>
    <message>
        <source>Release all active Cues and Memories?</source>
        <translation>Rilasciare tutti i cue e le memorie attivi?</translation>
    </message>
</context>
<context>
    <name>PanelManual_CustomColorPicker</name>
    <message>
        <source>Hue</source>
        <translation>Tonalità</translation>
    </message>
    <message>
        <source>Mode</source>
        <translation>Modo</translation>
    </message>
    <message>
        <source>Sat/Val</source>
        <translation>Sat/Val</translation>
    </message>
    <message>
        <source>Spread</source>
        <translation>Sfumatura</translation>
    </message>
</context>
<context>
    <name>PanelManual_CustomIntensity</name>
    <message>
        <source>Full</source>
        <translation>Pieno</translation>
    </message>
    <message>
        <source>INT</source>
        <translation>INT</translation>
    </message>
    <message>
        <source>Out</source>
        <translation>Spento</translation>
    </message>
</context>
<context>
    <name>PanelManual_FavoriteFixtureTypeTool</name>
    <message>
        <source>%1 DMX</source>
        <translation>%1 DMX</translation>
    </message>
</context>
<context>
    <name>PanelManual_FixtureTypeTool</name>
    <message>
        <source>Add Favorite</source>
        <translation>Aggiungi preferito</translation>
    </message>
    <message>
        <source>All</source>
        <translation>Tutte</translation>
    </message>
    <message>
        <source>Apply</source>
        <translation>Applica</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Annulla</translation>
    </message>
    <message>
        <source>Favorites</source>
        <translation>Preferiti</translation>
    </message>
    <message>
        <source>Remove Favorite</source>
        <translation>Togli preferito</translation>
    </message>
</context>
<context>
    <name>PanelManual_GlobalsTool</name>
    <message>
        <source>Color</source>
        <translation>Colore</translation>
    </message>
    <message>
        <source>Different Lights</source>
        <translation>luci diverse</translation>
    </message>
    <message>
        <source>Edit Properties</source>
        <translation>Modifica proprietà</translation>
    </message>
    <message>
        <source>Gel Color</source>
        <translation>Colore della gelatina</translation>
    </message>
    <message>
        <source>Gel Manufacturer</source>
        <translation>Produttore della gelatina</translation>
    </message>
    <message>
        <source>Global</source>
        <translation>Globale</translation>
    </message>
    <message>
        <source>Label</source>
        <translation>Etichetta</translation>
    </message>
    <message>
        <source>Light</source>
        <translation>Luce</translation>
    </message>
    <message>
        <source>Light Name</source>
        <translation>Nome della luce</translation>
    </message>
    <message>
        <source>No Fixtures Selected</source>
        <translation>Nessuna luce selezionata</translation>
    </message>
    <message>
        <source>None</source>
        <translation>Nessuna</translation>
    </message>
    <message>
        <source>Room</source>
        <translation>Sala</translation>
    </message>
    <message>
        <source>for</source>
        <translation>per</translation>
    </message>
</context>
<context>
    <name>PanelManual_GroupPage</name>
    <message>
        <source>Cancel</source>
        <translation>Annulla</translation>
    </message>
</context>
<context>
    <name>PanelManual_InfoPanel</name>
    <message>
        <source>Addr</source>
        <translation>Ind.</translation>
    </message>
    <message>
        <source>Light</source>
        <translation>Luce</translation>
    </message>
    <message>
        <source>Lights</source>
        <translation>Luci</translation>
    </message>
    <message>
        <source>Locks</source>
        <translation>Blocchi</translation>
    </message>
    <message>
        <source>Media</source>
        <translation>Media</translation>
    </message>
    <message>
        <source>Selected</source>
        <translation>Selezionate</translation>
    </message>
    <message>
        <source>Show</source>
        <translation>Show</translation>
    </message>
</context>
<context>
    <name>PanelManual_PalettePage</name>
    <message>
        <source>Empty</source>
        <translation>Vuota</translation>
    </message>
    <message>
        <source>No Libraries Available</source>
        <translation>Nessuna libreria disponibile</translation>
    </message>
    <message>
        <source>PAGE</source>
        <translation>PAGINA</translation>
    </message>
    <message>
        <source>of</source>
        <translation>di</translation>
    </message>
</context>
<context>
    <name>PanelManual_ParkHoldHome</name>
    <message>
        <source>Color</source>
        <translation>Colore</translation>
    </message>
    <message>
        <source>Default</source>
        <translation>Predefinito</translation>
    </message>
    <message>
        <source>Desk Lock</source>
        <translation>Blocco banco</translation>
    </message>
    <message>
        <source>Desk Lock Light</source>
        <translation>Blocco banco luce</translation>
    </message>
    <message>
        <source>Intensity</source>
        <translation>Intensità</translation>
    </message>
    <message>
        <source>Invert Pan</source>
        <translation>Inverti pan</translation>
    </message>
    <message>
        <source>Invert Tilt</source>
        <translation>Inverti tilt</translation>
    </message>
    <message>
        <source>Knockout</source>
        <translation>Escludi</translation>
    </message>
    <message>
        <source>Knockout Light</source>
        <translation>Escludi luce</translation>
    </message>
    <message>
        <source>Light</source>
        <translation>Luce</translation>
    </message>
    <message>
        <source>Pan / Tilt Invert</source>
        <translation>Inversione pan / tilt</translation>
    </message>
    <message>
        <source>Position</source>
        <translation>Posizione</translation>
    </message>
    <message>
        <source>Release</source>
        <translation>Rilascia</translation>
    </message>
    <message>
        <source>Shape</source>
        <translation>Forma</translation>
    </message>
    <message>
        <source>Tech Lock</source>
        <translation>Blocco tecnico</translation>
    </message>
</context>
<context>
    <name>PanelManual_PatchTool</name>
    <message>
        <source>Apply</source>
        <translation>Applica</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Annulla</translation>
    </message>
    <message>
        <source>Unpatch</source>
        <translation>Scollega</translation>
    </message>
    <message>
        <source>Which part?</source>
        <translation>Quale parte?</translation>
    </message>
</context>
<context>
    <name>PanelManual_RunningEffectsTool</name>
    <message>
        <source>Ballyhoo</source>
        <translation>Ballyhoo</translation>
    </message>
    <message>
        <source>CanCan</source>
        <translation>CanCan</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Annulla</translation>
    </message>
    <message>
        <source>Circle</source>
        <translation>Cerchio</translation>
    </message>
    <message>
        <source>Color
Effects</source>
        <translation>Effetti
colore</translation>
    </message>
    <message>
        <source>Edge</source>
        <translation>Bordo</translation>
    </message>
    <message>
        <source>Flash Off</source>
        <translation>Lampo spento</translation>
    </message>
    <message>
        <source>Flash On</source>
        <translation>Lampo acceso</translation>
    </message>
    <message>
        <source>Int
Effects</source>
        <translation>Effetti
int</translation>
    </message>
    <message>
        <source>Iris</source>
        <translation>Iride</translation>
    </message>
    <message>
        <source>Marquee</source>
        <translation>Rincorsa</translation>
    </message>
    <message>
        <source>PanCan</source>
        <translation>PanCan</translation>
    </message>
    <message>
        <source>Pos
Effects</source>
        <translation>Effetti
pos</translation>
    </message>
    <message>
        <source>Rainbow</source>
        <translation>Arcobaleno</translation>
    </message>
    <message>
        <source>Shape
Effects</source>
        <translation>Effetti
forma</translation>
    </message>
    <message>
        <source>Step</source>
        <translation>Passo</translation>
    </message>
    <message>
        <source>Stop
Effect</source>
        <translation>Ferma
effetto</translation>
    </message>
    <message>
        <source>Strobe</source>
        <translation>Strobo</translation>
    </message>
    <message>
        <source>Twinkle</source>
        <translation>Scintillio</translation>
    </message>
    <message>
        <source>Wave</source>
        <translation>Onda</translation>
    </message>
    <message>
        <source>Zoom</source>
        <translation>Zoom</translation>
    </message>
</context>
<context>
    <name>PanelManual_SplitEncoderFamilyTime</name>
    <message>
        <source>Cue Time</source>
        <translation>Tempo cue</translation>
    </message>
    <message>
        <source>Delay</source>
        <translation>Ritardo</translation>
    </message>
    <message>
        <source>Fade</source>
        <translation>Dissolvenza</translation>
    </message>
    <message>
        <source>Fan Time</source>
        <translation>Fan tempi</translation>
    </message>
    <message>
        <source>First Delay</source>
        <translation>Primo ritardo</translation>
    </message>
    <message>
        <source>First Fade</source>
        <translation>Primo fade</translation>
    </message>
    <message>
        <source>Last Delay</source>
        <translation>Ultimo ritardo</translation>
    </message>
    <message>
        <source>Last Fade</source>
        <translation>Ultimo fade</translation>
    </message>
</context>
<context>
    <name>PanelManual_SplitEncoderView</name>
    <message>
        <source>Center</source>
        <translation>Centro</translation>
    </message>
    <message>
        <source>Ends</source>
        <translation>Estremi</translation>
    </message>
    <message>
        <source>Fan</source>
        <translation>Fan</translation>
    </message>
    <message>
        <source>Flip</source>
        <translation>Ribalta</translation>
    </message>
    <message>
        <source>Highlight</source>
        <translation>Evidenzia</translation>
    </message>
    <message>
        <source>Left</source>
        <translation>Sinistra</translation>
    </message>
    <message>
        <source>Lowlight</source>
        <translation>Attenua</translation>
    </message>
    <message>
        <source>Right</source>
        <translation>Destra</translation>
    </message>
</context>
<context>
    <name>PanelPlayback</name>
    <message>
        <source>Page %1</source>
        <translation>Pagina %1</translation>
    </message>
    <message>
        <source>Playlist %1</source>
        <translation>Playlist %1</translation>
    </message>
</context>
<context>
    <name>PanelPlayback_AerialMemoryView</name>
    <message>
        <source>%1 to %2</source>
        <translation>da %1 a %2</translation>
    </message>
</context>
<context>
    <name>PanelPlayback_Playlist</name>
    <message>
        <source>INFO</source>
        <translation>INFO</translation>
    </message>
</context>
<context>
    <name>PanelPlayback_PlaylistButtons</name>
    <message>
        <source>BPM</source>
        <translation>BPM</translation>
    </message>
    <message>
        <source>Clock</source>
        <translation>Orologio</translation>
    </message>
    <message>
        <source>Crossfade %</source>
        <translation>Dissolvenza %</translation>
    </message>
    <message>
        <source>Crossfade Time (% of BPM)</source>
        <translation>Dissolvenza (% battito)</translation>
    </message>
    <message>
        <source>External</source>
        <translation>Esterno</translation>
    </message>
    <message>
        <source>Internal 1</source>
        <translation>Interno 1</translation>
    </message>
    <message>
        <source>Internal 2</source>
        <translation>Interno 2</translation>
    </message>
    <message>
        <source>Internal 3</source>
        <translation>Interno 3</translation>
    </message>
    <message>
        <source>Name</source>
        <translation>Nome</translation>
    </message>
    <message>
        <source>None</source>
        <translation>Nessuna</translation>
    </message>
    <message>
        <source>Playlist Name</source>
        <translation>Nome playlist</translation>
    </message>
    <message>
        <source>Rate (BPM)</source>
        <translation>Velocità (BPM)</translation>
    </message>
    <message>
        <source>Release Time</source>
        <translation>Tempo di rilascio</translation>
    </message>
    <message>
        <source>Timecode Reset Time</source>
        <translation>Tempo di azzeramento timecode</translation>
    </message>
    <message>
        <source>Timecode Source</source>
        <translation>Sorgente timecode</translation>
    </message>
    <message>
        <source>Timecode Time</source>
        <translation>Tempo del timecode</translation>
    </message>
</context>
<context>
    <name>PanelPlayback_Scenes</name>
    <message>
        <source>Add Action</source>
        <translation>Aggiungi azione</translation>
    </message>
    <message>
        <source>Are you sure you want to delete</source>
        <translation>Vuoi davvero eliminare</translation>
    </message>
    <message>
        <source>Blind</source>
        <translation>Blind</translation>
    </message>
    <message>
        <source>Delete Action</source>
        <translation>Elimina azione</translation>
    </message>
    <message>
        <source>Delete Memory</source>
        <translation>Elimina memoria</translation>
    </message>
    <message>
        <source>Edit in</source>
        <translation>Modifica in</translation>
    </message>
    <message>
        <source>Page %1</source>
        <translation>Pagina %1</translation>
    </message>
</context>
<context>
    <name>PanelPlayback_SinglePlaylist</name>
    <message>
        <source>Playlist %1</source>
        <translation>Playlist %1</translation>
    </message>
    <message>
        <source>This cue was deleted meanwhile.</source>
        <translation>Questo cue è stato eliminato nel frattempo.</translation>
    </message>
</context>
<context>
    <name>PanelPlayback_TimeEvents</name>
    <message>
        <source>Action</source>
        <translation>Azione</translation>
    </message>
    <message>
        <source>Days</source>
        <translation>Giorni</translation>
    </message>
    <message>
        <source>Event Timing</source>
        <translation>Orario dell&apos;evento</translation>
    </message>
    <message>
        <source>Last today at</source>
        <translation>Ultimo alle</translation>
    </message>
    <message>
        <source>Missed today at</source>
        <translation>Mancato alle</translation>
    </message>
    <message>
        <source>Name</source>
        <translation>Nome</translation>
    </message>
    <message>
        <source>New Event</source>
        <translation>Nuovo evento</translation>
    </message>
    <message>
        <source>Next today at</source>
        <translation>Prossimo alle</translation>
    </message>
    <message>
        <source>Next tomorrow at</source>
        <translation>Domani alle</translation>
    </message>
    <message>
        <source>No events today</source>
        <translation>Nessun evento oggi</translation>
    </message>
    <message>
        <source>Offset</source>
        <translation>Scarto</translation>
    </message>
    <message>
        <source>Skipped last at</source>
        <translation>Saltato alle</translation>
    </message>
    <message>
        <source>Skipping next at</source>
        <translation>Da saltare alle</translation>
    </message>
    <message>
        <source>Time</source>
        <translation>Ora</translation>
    </message>
    <message>
        <source>Time Event</source>
        <translation>Evento a tempo</translation>
    </message>
    <message>
        <source>Type</source>
        <translation>Tipo</translation>
    </message>
</context>
<context>
    <name>PanelRecord_Cue</name>
    <message>
        <source>After Existing Cue</source>
        <translation>dopo il cue esistente</translation>
    </message>
    <message>
        <source>Before Existing Cue</source>
        <translation>prima del cue esistente</translation>
    </message>
    <message>
        <source>Cue Exists. What would you like to do?</source>
        <translation>Il cue esiste già. Cosa vuoi fare?</translation>
    </message>
    <message>
        <source>Existing Cue</source>
        <translation>cue esistente</translation>
    </message>
    <message>
        <source>Insert New Cue</source>
        <translation>Inserisci un nuovo cue</translation>
    </message>
    <message>
        <source>New Item After</source>
        <translation>Nuovo dopo</translation>
    </message>
    <message>
        <source>New Item Before</source>
        <translation>Nuovo prima di</translation>
    </message>
    <message>
        <source>New Item at End</source>
        <translation>Nuovo alla fine</translation>
    </message>
    <message>
        <source>Replace</source>
        <translation>Sostituisci</translation>
    </message>
    <message>
        <source>Update</source>
        <translation>Aggiorna</translation>
    </message>
    <message>
        <source>No Playlist</source>
        <translation>Nessuna playlist</translation>
    </message>
    <message>
        <source>This cue was deleted meanwhile.</source>
        <translation>Questo cue è stato eliminato nel frattempo.</translation>
    </message>
</context>
<context>
    <name>PanelRecord_Memory</name>
    <message>
        <source>No Memory Page</source>
        <translation>Nessuna pagina di memorie</translation>
    </message>
    <message>
        <source>This memory was deleted meanwhile.</source>
        <translation>Questa memoria è stata eliminata nel frattempo.</translation>
    </message>
</context>
<context>
    <name>PanelRecord_Palette</name>
    <message>
        <source>Color</source>
        <translation>Colore</translation>
    </message>
    <message>
        <source>Delete</source>
        <translation>Elimina</translation>
    </message>
    <message>
        <source>Group</source>
        <translation>Gruppo</translation>
    </message>
    <message>
        <source>Name</source>
        <translation>Nome</translation>
    </message>
    <message>
        <source>Palette</source>
        <translation>Palette</translation>
    </message>
    <message>
        <source>Position</source>
        <translation>Posizione</translation>
    </message>
    <message>
        <source>Shape</source>
        <translation>Forma</translation>
    </message>
</context>
<context>
    <name>PanelRecord_UpdatePanel</name>
    <message>
        <source>OK</source>
        <translation>OK</translation>
    </message>
    <message>
        <source>Select items to update</source>
        <translation>Scegli cosa aggiornare</translation>
    </message>
</context>
<context>
    <name>PanelSetup</name>
    <message>
        <source>Exit</source>
        <translation>Esci</translation>
    </message>
    <message>
        <source>Input/Output</source>
        <translation>Ingressi/Uscite</translation>
    </message>
    <message>
        <source>Lock</source>
        <translation>Blocca</translation>
    </message>
    <message>
        <source>NSB</source>
        <translation>NSB</translation>
    </message>
    <message>
        <source>Network</source>
        <translation>Rete</translation>
    </message>
    <message>
        <source>Rooms</source>
        <translation>Sale</translation>
    </message>
    <message>
        <source>Show File</source>
        <translation>File dello show</translation>
    </message>
    <message>
        <source>Software</source>
        <translation>Software</translation>
    </message>
    <message>
        <source>System</source>
        <translation>Sistema</translation>
    </message>
    <message>
        <source>Wall Station Mode</source>
        <translation>Modo postazione</translation>
    </message>
</context>
<context>
    <name>PanelSetup_DMX</name>
    <message>
        <source>Artnet</source>
        <translation>Artnet</translation>
    </message>
    <message>
        <source>Artnet Universe Offset</source>
        <translation>Offset universo Artnet</translation>
    </message>
    <message>
        <source>Brindle ssACN</source>
        <translation>Brindle ssACN</translation>
    </message>
    <message>
        <source>Brindle ssACN Password</source>
        <translation>Password Brindle ssACN</translation>
    </message>
    <message>
        <source>Brindle ssACN Universe Offset</source>
        <translation>Offset universo Brindle ssACN</translation>
    </message>
    <message>
        <source>Button</source>
        <translation>Pulsante</translation>
    </message>
    <message>
        <source>DMX In</source>
        <translation>DMX In</translation>
    </message>
    <message>
        <source>DMX Input</source>
        <translation>Ingresso DMX</translation>
    </message>
    <message>
        <source>E1.31</source>
        <translation>E1.31</translation>
    </message>
    <message>
        <source>E1.31 sACN</source>
        <translation>E1.31 sACN</translation>
    </message>
    <message>
        <source>E1.31 sACN Universe Offset</source>
        <translation>Offset universo E1.31 sACN</translation>
    </message>
    <message>
        <source>Input Protocol</source>
        <translation>Protocollo di ingresso</translation>
    </message>
    <message>
        <source>Memory</source>
        <translation>Memoria</translation>
    </message>
    <message>
        <source>Memory Page</source>
        <translation>Pagina memorie</translation>
    </message>
    <message>
        <source>Mode</source>
        <translation>Modo</translation>
    </message>
    <message>
        <source>Network DMX</source>
        <translation>DMX di rete</translation>
    </message>
    <message>
        <source>Off</source>
        <translation>Spento</translation>
    </message>
    <message>
        <source>Quillnet</source>
        <translation>Quillnet</translation>
    </message>
    <message>
        <source>Quillnet Universe Offset</source>
        <translation>Offset universo Quillnet</translation>
    </message>
    <message>
        <source>Slider</source>
        <translation>Cursori</translation>
    </message>
    <message>
        <source>Universe</source>
        <translation>Universo</translation>
    </message>
    <message>
        <source>sACN</source>
        <translation>sACN</translation>
    </message>
    <message>
        <source>Universe %1 is out of reach: the highest is %2.</source>
        <translation>L&apos;universo %1 non è raggiungibile: il più alto è %2.</translation>
    </message>
    <message>
        <source>sACN Priority</source>
        <translation>Priorità sACN</translation>
    </message>
    <message>
        <source>ssACN</source>
        <translation>ssACN</translation>
    </message>
    <message>
        <source>ssACN Password</source>
        <translation>Password ssACN</translation>
    </message>
</context>
<context>
    <name>PanelSetup_DomainPassword</name>
    <message>
        <source>Domain</source>
        <translation>Dominio</translation>
    </message>
    <message>
        <source>Domain Name</source>
        <translation>Nome del dominio</translation>
    </message>
    <message>
        <source>Password</source>
        <translation>Password</translation>
    </message>
</context>
<context>
    <name>PanelSetup_Network</name>
    <message>
        <source>Gateway</source>
        <translation>Gateway</translation>
    </message>
    <message>
        <source>IP Address</source>
        <translation>Indirizzo IP</translation>
    </message>
    <message>
        <source>Netmask</source>
        <translation>Maschera di rete</translation>
    </message>
    <message>
        <source>Network</source>
        <translation>Rete</translation>
    </message>
</context>
<context>
    <name>PanelSetup_QuorlanStations</name>
    <message>
        <source>Add All</source>
        <translation>Aggiungi tutte</translation>
    </message>
    <message>
        <source>Add Station</source>
        <translation>Aggiungi postaz.</translation>
    </message>
    <message>
        <source>Assigned Stations in Showfile </source>
        <translation>Postazioni assegnate nello show </translation>
    </message>
    <message>
        <source>Brindle Security Domain Name: </source>
        <translation>Dominio di sicurezza Brindle: </translation>
    </message>
    <message>
        <source>Button Offset</source>
        <translation>Primo pulsante</translation>
    </message>
    <message>
        <source>DOWN</source>
        <translation>GIÙ</translation>
    </message>
    <message>
        <source>Delete Station</source>
        <translation>Elimina postaz.</translation>
    </message>
    <message>
        <source>Discovered %1 Station in Brindle Security Domain %2</source>
        <translation>Trovata %1 postazione nel dominio di sicurezza Brindle %2</translation>
    </message>
    <message>
        <source>Discovered %1 Stations in Brindle Security Domain %2</source>
        <translation>Trovate %1 postazioni nel dominio di sicurezza Brindle %2</translation>
    </message>
    <message>
        <source>Edit Station</source>
        <translation>Modifica postaz.</translation>
    </message>
    <message>
        <source>Enter Password</source>
        <translation>Digita password</translation>
    </message>
    <message>
        <source>Global</source>
        <translation>Globale</translation>
    </message>
    <message>
        <source>Global </source>
        <translation>Globale </translation>
    </message>
    <message>
        <source>Identify Station</source>
        <translation>Trova postaz.</translation>
    </message>
    <message>
        <source>Master Slider</source>
        <translation>Cursore master</translation>
    </message>
    <message>
        <source>Memory Page</source>
        <translation>Pagina memorie</translation>
    </message>
    <message>
        <source>Name</source>
        <translation>Nome</translation>
    </message>
    <message>
        <source>No Master</source>
        <translation>Nessun master</translation>
    </message>
    <message>
        <source>Room</source>
        <translation>Sala</translation>
    </message>
    <message>
        <source>Slider Offset</source>
        <translation>Primo cursore</translation>
    </message>
    <message>
        <source>Station</source>
        <translation>Postazione</translation>
    </message>
    <message>
        <source>Toggle Mute</source>
        <translation>Muto sì/no</translation>
    </message>
    <message>
        <source>UNKNOWN ROOM</source>
        <translation>SALA SCONOSCIUTA</translation>
    </message>
    <message>
        <source>UP</source>
        <translation>SU</translation>
    </message>
    <message>
        <source>Unsecured</source>
        <translation>Non protetto</translation>
    </message>
    <message>
        <source>Use latest Orvanta PC Software to secure in order to see NSB stations</source>
        <translation>Per vedere le postazioni NSB, proteggi il dominio con l&apos;ultimo software Orvanta per PC</translation>
    </message>
    <message>
        <source>Enter the domain&apos;s password in order to see its stations</source>
        <translation>Inserisci la password del dominio per vederne le postazioni</translation>
    </message>
</context>
<context>
    <name>PanelSetup_Rooms</name>
    <message>
        <source>-- Unassigned --</source>
        <translation>-- Non assegnata --</translation>
    </message>
    <message>
        <source>A show can have no more than %1 rooms.</source>
        <translation>Uno show non può avere più di %1 sale.</translation>
    </message>
    <message>
        <source>Add Room</source>
        <translation>Aggiungi sala</translation>
    </message>
    <message>
        <source>Button Offset</source>
        <translation>Primo pulsante</translation>
    </message>
    <message>
        <source>Configuration</source>
        <translation>Configurazione</translation>
    </message>
    <message>
        <source>Delete Room</source>
        <translation>Elimina sala</translation>
    </message>
    <message>
        <source>Master Slider</source>
        <translation>Cursore master</translation>
    </message>
    <message>
        <source>Memory Page</source>
        <translation>Pagina memorie</translation>
    </message>
    <message>
        <source>Name</source>
        <translation>Nome</translation>
    </message>
    <message>
        <source>New Room</source>
        <translation>Nuova sala</translation>
    </message>
    <message>
        <source>No Master</source>
        <translation>Nessun master</translation>
    </message>
    <message>
        <source>Occupancy</source>
        <translation>Presenza</translation>
    </message>
    <message>
        <source>Off</source>
        <translation>Spento</translation>
    </message>
    <message>
        <source>On</source>
        <translation>Acceso</translation>
    </message>
    <message>
        <source>Photocell Mode</source>
        <translation>Modo fotocellula</translation>
    </message>
    <message>
        <source>Sensor Mode</source>
        <translation>Modo sensore</translation>
    </message>
    <message>
        <source>Sensors</source>
        <translation>Sensori</translation>
    </message>
    <message>
        <source>Slider Offset</source>
        <translation>Primo cursore</translation>
    </message>
    <message>
        <source>Space Setup</source>
        <translation>Impostazioni dello spazio</translation>
    </message>
    <message>
        <source>Station</source>
        <translation>Postazione</translation>
    </message>
    <message>
        <source>Vacancy</source>
        <translation>Assenza</translation>
    </message>
</context>
<context>
    <name>PanelSetup_ShowFile</name>
    <message>
        <source>Are you sure you want to create a new show?
The current show %1 will be closed.</source>
        <translation>Vuoi davvero creare un nuovo show?
Lo show corrente %1 verrà chiuso.</translation>
    </message>
    <message>
        <source>Are you sure you want to delete %1 and all previous versions?
This can not be undone.</source>
        <translation>Vuoi davvero eliminare %1 e tutte le versioni precedenti?
L&apos;operazione non è annullabile.</translation>
    </message>
    <message>
        <source>Are you sure you want to open %1?</source>
        <translation>Vuoi davvero aprire %1?</translation>
    </message>
    <message>
        <source>Create Archive Copy</source>
        <translation>Crea copia di archivio</translation>
    </message>
    <message>
        <source>Create Archive Copy Internal</source>
        <translation>Crea copia di archivio interna</translation>
    </message>
    <message>
        <source>Create New Show</source>
        <translation>Crea nuovo show</translation>
    </message>
    <message>
        <source>Creating new show.
Please Wait...</source>
        <translation>Creazione del nuovo show.
Attendere...</translation>
    </message>
    <message>
        <source>Current Show</source>
        <translation>Show corrente</translation>
    </message>
    <message>
        <source>Delete A Show</source>
        <translation>Elimina uno show</translation>
    </message>
    <message>
        <source>Delete EVERYTHING Except Current Show</source>
        <translation>Elimina TUTTO tranne lo show corrente</translation>
    </message>
    <message>
        <source>Delete Show</source>
        <translation>Elimina show</translation>
    </message>
    <message>
        <source>Enter a name for the archive copy</source>
        <translation>Inserisci un nome per la copia di archivio</translation>
    </message>
    <message>
        <source>Enter a new name</source>
        <translation>Inserisci un nuovo nome</translation>
    </message>
    <message>
        <source>Import from Show</source>
        <translation>Importa da show</translation>
    </message>
    <message>
        <source>Import from a Show File</source>
        <translation>Importa da un file di show</translation>
    </message>
    <message>
        <source>Loading show:
%1
Please wait...</source>
        <translation>Caricamento dello show:
%1
Attendere...</translation>
    </message>
    <message>
        <source>New Default Show</source>
        <translation>Nuovo show predefinito</translation>
    </message>
    <message>
        <source>New Show</source>
        <translation>Nuovo show</translation>
    </message>
    <message>
        <source>New Show From Template</source>
        <translation>Nuovo show da modello</translation>
    </message>
    <message>
        <source>Open Backup</source>
        <translation>Apri backup</translation>
    </message>
    <message>
        <source>Open Show</source>
        <translation>Apri show</translation>
    </message>
    <message>
        <source>Open a Show File</source>
        <translation>Apri un file di show</translation>
    </message>
    <message>
        <source>Save Current Show As</source>
        <translation>Salva lo show come</translation>
    </message>
    <message>
        <source>Save Show as Template</source>
        <translation>Salva lo show come modello</translation>
    </message>
    <message>
        <source>Save Show with New Name</source>
        <translation>Salva lo show con un nuovo nome</translation>
    </message>
    <message>
        <source>Send to Network Device</source>
        <translation>Invia a un dispositivo di rete</translation>
    </message>
    <message>
        <source>Show Files </source>
        <translation>File di show </translation>
    </message>
    <message>
        <source>type YES to delete everything</source>
        <translation>scrivi YES per eliminare tutto</translation>
    </message>
    <message>
        <source>Saving the show.
Please wait...</source>
        <translation>Salvataggio dello show.
Attendere...</translation>
    </message>
    <message>
        <source>A name is needed, so nothing has been done.</source>
        <translation>Serve un nome: non è stato fatto nulla.</translation>
    </message>
</context>
<context>
    <name>PanelSetup_Software</name>
    <message>
        <source>Choose a location</source>
        <translation>Scegli una cartella</translation>
    </message>
    <message>
        <source>Copying Logs. Please wait.
This may take some time.</source>
        <translation>Copia dei log. Attendere.
Potrebbe volerci un po&apos;.</translation>
    </message>
    <message>
        <source>Fixture Definition</source>
        <translation>Libreria apparecchi</translation>
    </message>
    <message>
        <source>Fixture Libraries (*.tfl)</source>
        <translation>Librerie di apparecchi (*.tfl)</translation>
    </message>
    <message>
        <source>Hardware Version</source>
        <translation>Versione hardware</translation>
    </message>
    <message>
        <source>Made by Meridax</source>
        <translation>Prodotto da Meridax</translation>
    </message>
    <message>
        <source>Made for Vastro by Meridax</source>
        <translation>Prodotto da Meridax per Vastro</translation>
    </message>
    <message>
        <source>Open a Fixture Library</source>
        <translation>Apri una libreria di apparecchi</translation>
    </message>
    <message>
        <source>Save Logs</source>
        <translation>Salva log</translation>
    </message>
    <message>
        <source>Software Versions</source>
        <translation>Versioni del software</translation>
    </message>
    <message>
        <source>Update Fixtures</source>
        <translation>Aggiorna libreria</translation>
    </message>
    <message>
        <source>Using Qt %1 by The Qt Company, under the GNU Lesser General Public License v.3</source>
        <translation>Usa Qt %1 di The Qt Company, con licenza GNU Lesser General Public License v.3</translation>
    </message>
    <message>
        <source>Version</source>
        <translation>Versione</translation>
    </message>
</context>
<context>
    <name>PanelSetup_System</name>
    <message>
        <source>Advanced</source>
        <translation>Avanzate</translation>
    </message>
    <message>
        <source>Are you sure you want to delete all lights above %1? They lose their addresses and types.
This can not be undone.</source>
        <translation>Vuoi davvero eliminare tutte le luci oltre la %1? Perdono indirizzo e tipo.
L&apos;operazione non è annullabile.</translation>
    </message>
    <message>
        <source>Astronomical</source>
        <translation>Astronomia</translation>
    </message>
    <message>
        <source>City</source>
        <translation>Città</translation>
    </message>
    <message>
        <source>Console Name</source>
        <translation>Nome della console</translation>
    </message>
    <message>
        <source>Continent</source>
        <translation>Continente</translation>
    </message>
    <message>
        <source>General</source>
        <translation>Generale</translation>
    </message>
    <message>
        <source>Help</source>
        <translation>Aiuto</translation>
    </message>
    <message>
        <source>Language</source>
        <translation>Lingua</translation>
    </message>
    <message>
        <source>Latitude</source>
        <translation>Latitudine</translation>
    </message>
    <message>
        <source>Location</source>
        <translation>Località</translation>
    </message>
    <message>
        <source>Longitude</source>
        <translation>Longitudine</translation>
    </message>
    <message>
        <source>No</source>
        <translation>No</translation>
    </message>
    <message>
        <source>Number of Lights</source>
        <translation>Numero di luci</translation>
    </message>
    <message>
        <source>Record</source>
        <translation>Registra</translation>
    </message>
    <message>
        <source>Record Changes Only</source>
        <translation>Registra solo le modifiche</translation>
    </message>
    <message>
        <source>Region</source>
        <translation>Regione</translation>
    </message>
    <message>
        <source>Sliders</source>
        <translation>Cursori</translation>
    </message>
    <message>
        <source>Sliders Always Run Memories</source>
        <translation>I cursori comandano sempre le memorie</translation>
    </message>
    <message>
        <source>User Interface</source>
        <translation>Interfaccia</translation>
    </message>
    <message>
        <source>Yes</source>
        <translation>Sì</translation>
    </message>
</context>
<context>
    <name>PanelSetup_WallStation</name>
    <message>
        <source>All</source>
        <translation>Tutte</translation>
    </message>
    <message>
        <source>Allow Paging</source>
        <translation>Cambio pagina libero</translation>
    </message>
    <message>
        <source>Are you sure you want to delete the custom logo?</source>
        <translation>Eliminare davvero il logo personalizzato?</translation>
    </message>
    <message>
        <source>Button Station</source>
        <translation>Pulsantiera</translation>
    </message>
    <message>
        <source>Buttons</source>
        <translation>Pulsanti</translation>
    </message>
    <message>
        <source>Delete Custom Logo</source>
        <translation>Elimina logo personalizzato</translation>
    </message>
    <message>
        <source>Import Custom Logo</source>
        <translation>Importa logo personalizzato</translation>
    </message>
    <message>
        <source>Layout</source>
        <translation>Disposizione</translation>
    </message>
    <message>
        <source>Logo</source>
        <translation>Logo</translation>
    </message>
    <message>
        <source>Master</source>
        <translation>Master</translation>
    </message>
    <message>
        <source>Memory Page</source>
        <translation>Pagina memorie</translation>
    </message>
    <message>
        <source>Mode</source>
        <translation>Modo</translation>
    </message>
    <message>
        <source>No</source>
        <translation>No</translation>
    </message>
    <message>
        <source>Password</source>
        <translation>Password</translation>
    </message>
    <message>
        <source>Playlist</source>
        <translation>Playlist</translation>
    </message>
    <message>
        <source>Room</source>
        <translation>Sala</translation>
    </message>
    <message>
        <source>Show Master Slider</source>
        <translation>Mostra cursore master</translation>
    </message>
    <message>
        <source>Slider</source>
        <translation>Cursori</translation>
    </message>
    <message>
        <source>Sliders</source>
        <translation>Cursori</translation>
    </message>
    <message>
        <source>The logo could not be imported: %1</source>
        <translation>Impossibile importare il logo: %1</translation>
    </message>
    <message>
        <source>The new password could not be stored. Nothing about the password has changed.</source>
        <translation>Impossibile salvare la nuova password. La password non è cambiata.</translation>
    </message>
    <message>
        <source>Wall Station Mode</source>
        <translation>Modo postazione</translation>
    </message>
    <message>
        <source>Yes</source>
        <translation>Sì</translation>
    </message>
</context>
<context>
    <name>PanelUtility_Calibrate</name>
    <message>
        <source>%1 could not be started.</source>
        <translation>Impossibile avviare %1.</translation>
    </message>
    <message>
        <source>%1 is not installed.</source>
        <translation>%1 non è installato.</translation>
    </message>
    <message>
        <source>Calibrate</source>
        <translation>Calibra</translation>
    </message>
    <message>
        <source>Calibrating in %1 Seconds.</source>
        <translation>Calibrazione tra %1 secondi.</translation>
    </message>
    <message>
        <source>Calibration complete.</source>
        <translation>Calibrazione completata.</translation>
    </message>
    <message>
        <source>Calibration in progress</source>
        <translation>Calibrazione in corso</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Annulla</translation>
    </message>
    <message>
        <source>Press Calibrate or any other key to recalibrate the touch screen.</source>
        <translation>Premi Calibra o un altro tasto per ricalibrare lo schermo.</translation>
    </message>
    <message>
        <source>Press Cancel or the release key to cancel.</source>
        <translation>Premi Annulla o il tasto Rilascia per annullare.</translation>
    </message>
    <message>
        <source>Remove all items touching the screen</source>
        <translation>Togli tutto ciò che tocca lo schermo</translation>
    </message>
    <message>
        <source>Screen Calibration</source>
        <translation>Calibrazione dello schermo</translation>
    </message>
    <message>
        <source>System will now restart.</source>
        <translation>Ora il sistema si riavvia.</translation>
    </message>
    <message>
        <source>Tessary will restart in %1 Seconds.</source>
        <translation>Tessary si riavvierà tra %1 secondi.</translation>
    </message>
    <message>
        <source>Tessary will restart when calibration has completed.</source>
        <translation>Tessary si riavvierà al termine della calibrazione.</translation>
    </message>
    <message>
        <source>The screen cannot be calibrated</source>
        <translation>Impossibile calibrare lo schermo</translation>
    </message>
    <message>
        <source>Warning: Tessary must restart to complete calibration.</source>
        <translation>Attenzione: per completare la calibrazione Tessary deve riavviarsi.</translation>
    </message>
</context>
<context>
    <name>PanelUtility_DateTimeEditor</name>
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
    <name>PanelUtility_FileChooser</name>
    <message>
        <source>( %1 ago)</source>
        <translation>( %1 fa)</translation>
    </message>
    <message>
        <source>Use the up/down buttons to highlight a file then press OK</source>
        <translation>Evidenzia un file con i pulsanti Su e Giù, poi premi OK</translation>
    </message>
    <message>
        <source>Use the wheels to highlight a file then press OK</source>
        <translation>Evidenzia un file con le rotelle, poi premi OK</translation>
    </message>
</context>
<context>
    <name>PanelUtility_HardwareTest</name>
    <message>
        <source>Done</source>
        <translation>Fatto</translation>
    </message>
    <message>
        <source>Reboot</source>
        <translation>Riavvia</translation>
    </message>
    <message>
        <source>Shut Down</source>
        <translation>Spegni</translation>
    </message>
</context>
<context>
    <name>PanelUtility_LocationChooser</name>
    <message>
        <source>Cancel</source>
        <translation>Annulla</translation>
    </message>
</context>
<context>
    <name>PanelUtility_LockPanel</name>
    <message>
        <source>Enter Password</source>
        <translation>Digita password</translation>
    </message>
    <message>
        <source>Enter Password to End the Program</source>
        <translation>Digita password per chiudere il programma</translation>
    </message>
    <message>
        <source>Unlock</source>
        <translation>Sblocca</translation>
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
    <name>PanelUtility_NetworkDeviceSelector</name>
    <message>
        <source>Choose a Network Device</source>
        <translation>Scegli un dispositivo di rete</translation>
    </message>
</context>
<context>
    <name>PanelUtility_Power</name>
    <message>
        <source>Cancel</source>
        <translation>Annulla</translation>
    </message>
    <message>
        <source>Current Show</source>
        <translation>Show corrente</translation>
    </message>
    <message>
        <source>Done</source>
        <translation>Fatto</translation>
    </message>
    <message>
        <source>Exit</source>
        <translation>Esci</translation>
    </message>
    <message>
        <source>Exit
Now</source>
        <translation>Esci
subito</translation>
    </message>
    <message>
        <source>Exiting in %1 seconds</source>
        <translation>Uscita tra %1 secondi</translation>
    </message>
    <message>
        <source>Lock</source>
        <translation>Blocca</translation>
    </message>
    <message>
        <source>Outputs
Enable</source>
        <translation>Abilita
uscite</translation>
    </message>
    <message>
        <source>Setup</source>
        <translation>Impostazioni</translation>
    </message>
</context>
<context>
    <name>PanelUtility_RoomCombine</name>
    <message>
        <source>--STATIONS MUTED--</source>
        <translation>--POSTAZIONI MUTE--</translation>
    </message>
    <message>
        <source>Done</source>
        <translation>Fatto</translation>
    </message>
    <message>
        <source>MUTED</source>
        <translation>MUTE</translation>
    </message>
    <message>
        <source>Room</source>
        <translation>Sala</translation>
    </message>
    <message>
        <source>Space</source>
        <translation>Spazio</translation>
    </message>
    <message>
        <source>Stations Normal</source>
        <translation>Postazioni attive</translation>
    </message>
</context>
<context>
    <name>PanelUtility_ShowImportSelectItems</name>
    <message>
        <source>All</source>
        <translation>Tutte</translation>
    </message>
    <message>
        <source>Cancel</source>
        <translation>Annulla</translation>
    </message>
    <message>
        <source>Collapse</source>
        <translation>Comprimi</translation>
    </message>
    <message>
        <source>Deselect</source>
        <translation>Deseleziona</translation>
    </message>
    <message>
        <source>Down</source>
        <translation>Giù</translation>
    </message>
    <message>
        <source>Expand</source>
        <translation>Espandi</translation>
    </message>
    <message>
        <source>Import</source>
        <translation>Importa</translation>
    </message>
    <message>
        <source>None</source>
        <translation>Nessuna</translation>
    </message>
    <message>
        <source>Select</source>
        <translation>Seleziona</translation>
    </message>
    <message>
        <source>Up</source>
        <translation>Su</translation>
    </message>
    <message>
        <source>item selected</source>
        <translation>elemento selezionato</translation>
    </message>
    <message>
        <source>items selected</source>
        <translation>elementi selezionati</translation>
    </message>
    <message>
        <source>This replaces a memory of the open show. Import it?</source>
        <translation>Questo sostituisce una memoria dello show aperto. Importarla?</translation>
    </message>
    <message>
        <source>This replaces %1 memories of the open show. Import them?</source>
        <translation>Questo sostituisce %1 memorie dello show aperto. Importarle?</translation>
    </message>
    <message>
        <source>This replaces &quot;%1&quot; of the open show. Import it?</source>
        <translation>Questo sostituisce &quot;%1&quot; dello show aperto. Importarlo?</translation>
    </message>
</context>
<context>
    <name>PanelUtility_SimplePlaylistControl</name>
    <message>
        <source>Cue %1 of %2</source>
        <translation>Cue %1 di %2</translation>
    </message>
    <message>
        <source>Go</source>
        <translation>Go</translation>
    </message>
    <message>
        <source>Pause</source>
        <translation>Pausa</translation>
    </message>
    <message>
        <source>Release</source>
        <translation>Rilascia</translation>
    </message>
</context>
<context>
    <name>PanelUtility_Station</name>
    <message>
        <source>Master</source>
        <translation>Master</translation>
    </message>
</context>
<context>
    <name>PanelUtility_UserTest</name>
    <message>
        <source>EXIT</source>
        <translation>ESCI</translation>
    </message>
</context>
<context>
    <name>PlaybackSoftkey</name>
    <message>
        <source>Allow MSC</source>
        <translation>Consenti MSC</translation>
    </message>
    <message>
        <source>Auto Run</source>
        <translation>Avvio auto</translation>
    </message>
    <message>
        <source>Automatically run this playlist on startup</source>
        <translation>Esegui questa playlist all&apos;avvio</translation>
    </message>
    <message>
        <source>Bounce</source>
        <translation>Rimbalzo</translation>
    </message>
    <message>
        <source>Build</source>
        <translation>Accumulo</translation>
    </message>
    <message>
        <source>Chase</source>
        <translation>Chase</translation>
    </message>
    <message>
        <source>Disable editing of the playlist</source>
        <translation>Impedisci le modifiche alla playlist</translation>
    </message>
    <message>
        <source>Double the rate of the running playlist</source>
        <translation>Raddoppia la velocità della playlist in corso</translation>
    </message>
    <message>
        <source>Edit Lock</source>
        <translation>Blocca modifiche</translation>
    </message>
    <message>
        <source>Enable Midi Show Control on the playlist</source>
        <translation>Abilita Midi Show Control sulla playlist</translation>
    </message>
    <message>
        <source>Enable Midi Time Code learn on the playlist</source>
        <translation>Abilita l&apos;apprendimento del Midi Time Code sulla playlist</translation>
    </message>
    <message>
        <source>Forward</source>
        <translation>Avanti</translation>
    </message>
    <message>
        <source>Go</source>
        <translation>Go</translation>
    </message>
    <message>
        <source>Go to top of playlist on release</source>
        <translation>Al rilascio torna all&apos;inizio della playlist</translation>
    </message>
    <message>
        <source>Half the rate of the running playlist</source>
        <translation>Dimezza la velocità della playlist in corso</translation>
    </message>
    <message>
        <source>Hard</source>
        <translation>Netto</translation>
    </message>
    <message>
        <source>Hard Chase the playlist</source>
        <translation>Chase a passi netti</translation>
    </message>
    <message>
        <source>Is Chase</source>
        <translation>È un chase</translation>
    </message>
    <message>
        <source>Learn TC</source>
        <translation>Apprendi TC</translation>
    </message>
    <message>
        <source>Lock</source>
        <translation>Blocca</translation>
    </message>
    <message>
        <source>Lock this playlist for editing</source>
        <translation>Blocca le modifiche a questa playlist</translation>
    </message>
    <message>
        <source>Make this playlist a chase</source>
        <translation>Trasforma questa playlist in un chase</translation>
    </message>
    <message>
        <source>Multiply the rate of the running playlist by 1.5</source>
        <translation>Moltiplica per 1,5 la velocità della playlist in corso</translation>
    </message>
    <message>
        <source>Negative</source>
        <translation>Negativo</translation>
    </message>
    <message>
        <source>Normal</source>
        <translation>Normale</translation>
    </message>
    <message>
        <source>Pause</source>
        <translation>Pausa</translation>
    </message>
    <message>
        <source>Pause / Back</source>
        <translation>Pausa / Indietro</translation>
    </message>
    <message>
        <source>Pause a running playlist item, or return to the previous item</source>
        <translation>Metti in pausa il cue in corso o torna al precedente</translation>
    </message>
    <message>
        <source>Quadruple the rate of the running playlist</source>
        <translation>Quadruplica la velocità della playlist in corso</translation>
    </message>
    <message>
        <source>Random</source>
        <translation>Casuale</translation>
    </message>
    <message>
        <source>Release</source>
        <translation>Rilascia</translation>
    </message>
    <message>
        <source>Release a running playlist</source>
        <translation>Rilascia una playlist in corso</translation>
    </message>
    <message>
        <source>Reset</source>
        <translation>Azzera</translation>
    </message>
    <message>
        <source>Reset On Release</source>
        <translation>Azzera al rilascio</translation>
    </message>
    <message>
        <source>Reset Time</source>
        <translation>Tempo iniziale</translation>
    </message>
    <message>
        <source>Restart</source>
        <translation>Riavvia</translation>
    </message>
    <message>
        <source>Restart the playlist from the top</source>
        <translation>Riavvia la playlist dall&apos;inizio</translation>
    </message>
    <message>
        <source>Reverse</source>
        <translation>Indietro</translation>
    </message>
    <message>
        <source>Run an item in the playlist</source>
        <translation>Esegui un cue della playlist</translation>
    </message>
    <message>
        <source>Run the playlist as a bounce chase</source>
        <translation>Esegui la playlist come chase a rimbalzo</translation>
    </message>
    <message>
        <source>Run the playlist as a build</source>
        <translation>Esegui la playlist ad accumulo</translation>
    </message>
    <message>
        <source>Run the playlist as a forward chase</source>
        <translation>Esegui la playlist come chase in avanti</translation>
    </message>
    <message>
        <source>Run the playlist as a negative chase</source>
        <translation>Esegui la playlist come chase negativo</translation>
    </message>
    <message>
        <source>Run the playlist as a random chase</source>
        <translation>Esegui la playlist come chase casuale</translation>
    </message>
    <message>
        <source>Run the playlist as a reverse chase</source>
        <translation>Esegui la playlist come chase all&apos;indietro</translation>
    </message>
    <message>
        <source>Soft</source>
        <translation>Morbido</translation>
    </message>
    <message>
        <source>Soft Chase the playlist</source>
        <translation>Chase in dissolvenza</translation>
    </message>
    <message>
        <source>Solo</source>
        <translation>Solo</translation>
    </message>
    <message>
        <source>Start</source>
        <translation>Avvia</translation>
    </message>
    <message>
        <source>Step Back</source>
        <translation>Passo indietro</translation>
    </message>
    <message>
        <source>Step Fwd</source>
        <translation>Passo avanti</translation>
    </message>
    <message>
        <source>Step to the next item in the playlist</source>
        <translation>Passa al cue successivo della playlist</translation>
    </message>
    <message>
        <source>Step to the previous item in the playlist</source>
        <translation>Passa al cue precedente della playlist</translation>
    </message>
    <message>
        <source>Tap Sync</source>
        <translation>Tap Sync</translation>
    </message>
    <message>
        <source>Tap a beat to set the rate of the playlist</source>
        <translation>Batti il tempo per impostare la velocità della playlist</translation>
    </message>
    <message>
        <source>Timecode</source>
        <translation>Timecode</translation>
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
    <name>PlaylistSelectToolStrip</name>
    <message>
        <source>More</source>
        <translation>Altro</translation>
    </message>
    <message>
        <source>Record Playlist Select</source>
        <translation>Selezione playlist di registrazione</translation>
    </message>
    <message>
        <source>Select Playlist</source>
        <translation>Scegli playlist</translation>
    </message>
</context>
<context>
    <name>PlaylistToolStrip</name>
    <message>
        <source>Chase</source>
        <translation>Chase</translation>
    </message>
    <message>
        <source>Edit in Blind</source>
        <translation>Modifica in blind</translation>
    </message>
    <message>
        <source>Options</source>
        <translation>Opzioni</translation>
    </message>
    <message>
        <source>Playlist</source>
        <translation>Playlist</translation>
    </message>
    <message>
        <source>Rate</source>
        <translation>Velocità</translation>
    </message>
    <message>
        <source>Select</source>
        <translation>Seleziona</translation>
    </message>
    <message>
        <source>Select Playlist</source>
        <translation>Scegli playlist</translation>
    </message>
    <message>
        <source>Timecode</source>
        <translation>Timecode</translation>
    </message>
    <message>
        <source>Transport</source>
        <translation>Comandi</translation>
    </message>
</context>
<context>
    <name>ProgrammingSoftkeys</name>
    <message>
        <source>Changes the encoders and tool area to Color control 
  Shifted =  release color attributes of selected fixtures</source>
        <translation>Passa encoder e strumenti al controllo del colore
Con Shift rilascia questi attributi delle luci selezionate</translation>
    </message>
    <message>
        <source>Changes the encoders and tool area to Intensity control 
 Shifted =  release intensity attributes of selected fixtures</source>
        <translation>Passa encoder e strumenti al controllo dell&apos;intensità
Con Shift rilascia questi attributi delle luci selezionate</translation>
    </message>
    <message>
        <source>Changes the encoders and tool area to Positional control 
  Shifted =  release position attributes of selected fixtures</source>
        <translation>Passa encoder e strumenti al controllo della posizione
Con Shift rilascia questi attributi delle luci selezionate</translation>
    </message>
    <message>
        <source>Changes the encoders and tool area to Shape control 
  Shifted =  release shape attributes of selected fixtures</source>
        <translation>Passa encoder e strumenti al controllo della forma
Con Shift rilascia questi attributi delle luci selezionate</translation>
    </message>
    <message>
        <source>Col</source>
        <translation>Col</translation>
    </message>
    <message>
        <source>Default All</source>
        <translation>Ripristina tutto</translation>
    </message>
    <message>
        <source>Default Col</source>
        <translation>Ripristina col</translation>
    </message>
    <message>
        <source>Default Pos</source>
        <translation>Ripristina pos</translation>
    </message>
    <message>
        <source>Default Shape</source>
        <translation>Ripristina forma</translation>
    </message>
    <message>
        <source>Displays the Help topics
Will flash as qint32 as help is being displayed
Colors all hard keys green to show there is help topics if they are pressed</source>
        <translation>Mostra gli argomenti della guida
Lampeggia finché la guida è visibile
Colora di verde i tasti che hanno un argomento</translation>
    </message>
    <message>
        <source>Edit</source>
        <translation>Modifica</translation>
    </message>
    <message>
        <source>Fades Intensity attributes of all non-selected fixtures to 0%</source>
        <translation>Porta a 0% l&apos;intensità di tutte le luci non selezionate</translation>
    </message>
    <message>
        <source>Fades Intensity attributes of all selected fixtures to 0%</source>
        <translation>Porta a 0% l&apos;intensità di tutte le luci selezionate</translation>
    </message>
    <message>
        <source>Fades Intensity attributes of all selected fixtures to 100%</source>
        <translation>Porta al 100% l&apos;intensità di tutte le luci selezionate</translation>
    </message>
    <message>
        <source>Flip</source>
        <translation>Ribalta</translation>
    </message>
    <message>
        <source>Flips position of all selected fixtures</source>
        <translation>Ribalta la posizione di tutte le luci selezionate</translation>
    </message>
    <message>
        <source>Full</source>
        <translation>Pieno</translation>
    </message>
    <message>
        <source>Help</source>
        <translation>Aiuto</translation>
    </message>
    <message>
        <source>Int</source>
        <translation>Int</translation>
    </message>
    <message>
        <source>Invokes the Edit functionality
Will continue to flash until edits are complete</source>
        <translation>Avvia la modifica
Lampeggia finché la modifica non è conclusa</translation>
    </message>
    <message>
        <source>Invokes the record command
Will flash red until command is completed
Second press will complete command with default actions</source>
        <translation>Avvia la registrazione
Lampeggia in rosso finché non è conclusa
Una seconda pressione la conclude con i valori predefiniti</translation>
    </message>
    <message>
        <source>Next</source>
        <translation>Succ</translation>
    </message>
    <message>
        <source>Out</source>
        <translation>Spento</translation>
    </message>
    <message>
        <source>Page Down</source>
        <translation>Pagina giù</translation>
    </message>
    <message>
        <source>Page Up</source>
        <translation>Pagina su</translation>
    </message>
    <message>
        <source>Pages the fixtures display down</source>
        <translation>Sfoglia la vista delle luci</translation>
    </message>
    <message>
        <source>Performs a fixture reset on all selected fixtures</source>
        <translation>Esegue il reset di tutte le luci selezionate</translation>
    </message>
    <message>
        <source>Pos</source>
        <translation>Pos</translation>
    </message>
    <message>
        <source>Prev</source>
        <translation>Prec</translation>
    </message>
    <message>
        <source>Rec</source>
        <translation>Reg</translation>
    </message>
    <message>
        <source>Rel</source>
        <translation>Ril</translation>
    </message>
    <message>
        <source>Releases selected fixtures to Memory control
Shifted = Oops</source>
        <translation>Rilascia le luci selezionate alle memorie
Con Shift annulla</translation>
    </message>
    <message>
        <source>RemDim</source>
        <translation>RemDim</translation>
    </message>
    <message>
        <source>Reset</source>
        <translation>Azzera</translation>
    </message>
    <message>
        <source>Returns Color attributes of all selected fixtures to default values</source>
        <translation>Riporta il colore delle luci selezionate ai valori predefiniti</translation>
    </message>
    <message>
        <source>Returns Position attributes of all selected fixtures to default values</source>
        <translation>Riporta la posizione delle luci selezionate ai valori predefiniti</translation>
    </message>
    <message>
        <source>Returns Shape attributes of all selected fixtures to default values</source>
        <translation>Riporta la forma delle luci selezionate ai valori predefiniti</translation>
    </message>
    <message>
        <source>Returns all attributes of all selected fixtures to default values</source>
        <translation>Riporta tutti gli attributi delle luci selezionate ai valori predefiniti</translation>
    </message>
    <message>
        <source>Selects the next fixture</source>
        <translation>Seleziona la luce successiva</translation>
    </message>
    <message>
        <source>Selects the previous fixture</source>
        <translation>Seleziona la luce precedente</translation>
    </message>
    <message>
        <source>Shp</source>
        <translation>For</translation>
    </message>
</context>
<context>
    <name>QSplashScreen</name>
    <message>
        <source>Initializing UI</source>
        <translation>Preparazione dell&apos;interfaccia</translation>
    </message>
    <message>
        <source>Loading fonts</source>
        <translation>Caricamento dei caratteri</translation>
    </message>
    <message>
        <source>Opening show</source>
        <translation>Apertura dello show</translation>
    </message>
    <message>
        <source>Starting JSON</source>
        <translation>Avvio di JSON</translation>
    </message>
</context>
<context>
    <name>RoomApi</name>
    <message>
        <source>Space</source>
        <translation>Spazio</translation>
    </message>
</context>
<context>
    <name>RunningEffectsToolStrip</name>
    <message>
        <source>New Effect</source>
        <translation>Nuovo effetto</translation>
    </message>
    <message>
        <source>Running Effects</source>
        <translation>Effetti attivi</translation>
    </message>
</context>
<context>
    <name>SimulationConsole</name>
    <message>
        <source>Bump memory to full</source>
        <translation>Porta la memoria al massimo</translation>
    </message>
    <message>
        <source>Dead black out</source>
        <translation>Buio totale</translation>
    </message>
    <message>
        <source>Edit</source>
        <translation>Modifica</translation>
    </message>
    <message>
        <source>Fader black out</source>
        <translation>Buio dei fader</translation>
    </message>
    <message>
        <source>Go on left playlist</source>
        <translation>Go sulla playlist sinistra</translation>
    </message>
    <message>
        <source>Go on right playlist</source>
        <translation>Go sulla playlist destra</translation>
    </message>
    <message>
        <source>Hint</source>
        <translation>Suggerimento</translation>
    </message>
    <message>
        <source>Pause left playlist or back up</source>
        <translation>Pausa o indietro sulla playlist sinistra</translation>
    </message>
    <message>
        <source>Pause right playlist or back up</source>
        <translation>Pausa o indietro sulla playlist destra</translation>
    </message>
    <message>
        <source>Pin or Unpin all lights</source>
        <translation>Fissa o libera tutte le luci</translation>
    </message>
    <message>
        <source>Pin or Unpin fader levels</source>
        <translation>Fissa o libera i livelli dei fader</translation>
    </message>
    <message>
        <source>Power</source>
        <translation>Accensione</translation>
    </message>
    <message>
        <source>Record</source>
        <translation>Registra</translation>
    </message>
    <message>
        <source>Release left playlist</source>
        <translation>Rilascia la playlist sinistra</translation>
    </message>
    <message>
        <source>Release manual controls ( Shifted = OOPS)</source>
        <translation>Rilascia i controlli manuali (con Shift annulla)</translation>
    </message>
    <message>
        <source>Selects fixture for manual control</source>
        <translation>Seleziona la luce per il controllo manuale</translation>
    </message>
    <message>
        <source>Shift</source>
        <translation>Shift</translation>
    </message>
    <message>
        <source>Show color controls</source>
        <translation>Mostra i controlli del colore</translation>
    </message>
    <message>
        <source>Show intensity controls</source>
        <translation>Mostra i controlli dell&apos;intensità</translation>
    </message>
    <message>
        <source>Show position controls</source>
        <translation>Mostra i controlli della posizione</translation>
    </message>
    <message>
        <source>Show shape controls</source>
        <translation>Mostra i controlli della forma</translation>
    </message>
</context>
<context>
    <name>StatusBar</name>
    <message>
        <source>HIGHLIGHT ACTIVE</source>
        <translation>LUCI EVIDENZIATE</translation>
    </message>
    <message>
        <source>LOWLIGHT ACTIVE</source>
        <translation>LUCI ATTENUATE</translation>
    </message>
    <message>
        <source>MEMORY PIN</source>
        <translation>MEMORIE FISSATE</translation>
    </message>
    <message>
        <source>OUTPUTS DISABLED</source>
        <translation>USCITE DISABILITATE</translation>
    </message>
    <message>
        <source>SHOW NOT SAVED</source>
        <translation>SHOW NON SALVATO</translation>
    </message>
    <message>
        <source>PINNED</source>
        <translation>FISSATO</translation>
    </message>
    <message>
        <source>ddd MMM d h:mm:ss a</source>
        <translation>ddd d MMM H:mm:ss</translation>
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
    <name>TabPanel</name>
    <message>
        <source>Add Event</source>
        <translation>Aggiungi evento</translation>
    </message>
    <message>
        <source>Advanced</source>
        <translation>Avanzate</translation>
    </message>
    <message>
        <source>Attributes</source>
        <translation>Attributi</translation>
    </message>
    <message>
        <source>Bullseye</source>
        <translation>Bersaglio</translation>
    </message>
    <message>
        <source>CAPT</source>
        <translation>CATT</translation>
    </message>
    <message>
        <source>Color</source>
        <translation>Colore</translation>
    </message>
    <message>
        <source>Color Tools</source>
        <translation>Strumenti colore</translation>
    </message>
    <message>
        <source>Control</source>
        <translation>Controllo</translation>
    </message>
    <message>
        <source>Cue</source>
        <translation>Cue</translation>
    </message>
    <message>
        <source>DMX Addr</source>
        <translation>Indir. DMX</translation>
    </message>
    <message>
        <source>Effects</source>
        <translation>Effetti</translation>
    </message>
    <message>
        <source>Group</source>
        <translation>Gruppo</translation>
    </message>
    <message>
        <source>Groups</source>
        <translation>Gruppi</translation>
    </message>
    <message>
        <source>Help</source>
        <translation>Aiuto</translation>
    </message>
    <message>
        <source>IRGB</source>
        <translation>IRGB</translation>
    </message>
    <message>
        <source>Intensity</source>
        <translation>Intensità</translation>
    </message>
    <message>
        <source>Intensity Tools</source>
        <translation>Strumenti intensità</translation>
    </message>
    <message>
        <source>Joystick</source>
        <translation>Joystick</translation>
    </message>
    <message>
        <source>L Playback</source>
        <translation>Playback sx</translation>
    </message>
    <message>
        <source>Libraries</source>
        <translation>Librerie</translation>
    </message>
    <message>
        <source>Library</source>
        <translation>Libreria</translation>
    </message>
    <message>
        <source>Light Settings</source>
        <translation>Impostaz. luci</translation>
    </message>
    <message>
        <source>Light Type</source>
        <translation>Tipo di luce</translation>
    </message>
    <message>
        <source>Memories</source>
        <translation>Memorie</translation>
    </message>
    <message>
        <source>Memory</source>
        <translation>Memoria</translation>
    </message>
    <message>
        <source>Mixed</source>
        <translation>Misto</translation>
    </message>
    <message>
        <source>Picker</source>
        <translation>Selettore</translation>
    </message>
    <message>
        <source>Pin</source>
        <translation>Fissa</translation>
    </message>
    <message>
        <source>Play</source>
        <translation>Riproduci</translation>
    </message>
    <message>
        <source>Playlists</source>
        <translation>Playlist</translation>
    </message>
    <message>
        <source>Position</source>
        <translation>Posizione</translation>
    </message>
    <message>
        <source>Position Tools</source>
        <translation>Strumenti posizione</translation>
    </message>
    <message>
        <source>Power</source>
        <translation>Accensione</translation>
    </message>
    <message>
        <source>Properties</source>
        <translation>Proprietà</translation>
    </message>
    <message>
        <source>R Playback</source>
        <translation>Playback dx</translation>
    </message>
    <message>
        <source>Recent</source>
        <translation>Recenti</translation>
    </message>
    <message>
        <source>Record</source>
        <translation>Registra</translation>
    </message>
    <message>
        <source>SHIFT</source>
        <translation>SHIFT</translation>
    </message>
    <message>
        <source>Schedule</source>
        <translation>Calendario</translation>
    </message>
    <message>
        <source>Select</source>
        <translation>Seleziona</translation>
    </message>
    <message>
        <source>Settings</source>
        <translation>Impostazioni</translation>
    </message>
    <message>
        <source>Shape</source>
        <translation>Forma</translation>
    </message>
    <message>
        <source>Shape Tools</source>
        <translation>Strumenti forma</translation>
    </message>
    <message>
        <source>Time</source>
        <translation>Tempo</translation>
    </message>
    <message>
        <source>Tools</source>
        <translation>Strumenti</translation>
    </message>
    <message>
        <source>Type</source>
        <translation>Tipo</translation>
    </message>
    <message>
        <source>Update</source>
        <translation>Aggiorna</translation>
    </message>
    <message>
        <source>Wheels</source>
        <translation>Rotelle</translation>
    </message>
</context>
<context>
    <name>ToolStrip</name>
    <message>
        <source>Press</source>
        <translation>Premuto</translation>
    </message>
</context>
<context>
    <name>Uploads</name>
    <message>
        <source>%1 cannot be read.</source>
        <translation>Impossibile leggere %1.</translation>
    </message>
    <message>
        <source>Connection Refused.
Check SETUP|SYSTEM|ADVANCED and set Web Access to YES on receiving device.</source>
        <translation>Connessione rifiutata.
Controlla IMPOSTAZIONI|SISTEMA|AVANZATE e attiva l&apos;accesso web sul dispositivo ricevente.</translation>
    </message>
    <message>
        <source>Sending show. Please wait.</source>
        <translation>Invio dello show. Attendere.</translation>
    </message>
    <message>
        <source>Upload Error: %1</source>
        <translation>Errore di invio: %1</translation>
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
    <message>
        <source>Saving the show.
Please wait...</source>
        <translation>Salvataggio dello show.
Attendere...</translation>
    </message>
    <message>
        <source>The show could not be saved (%1).</source>
        <translation>Impossibile salvare lo show (%1).</translation>
    </message>
    <message>
        <source>End all the same?</source>
        <translation>Terminare comunque?</translation>
    </message>
</context>
</TS>
