<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="de" sourcelanguage="en">
<context>
    <name>AddressBookPage</name>
    <message>
        <source>Right-click to edit address or label</source>
        <translation>Mit einem Rechtsklick lassen sich Adresse und Bezeichnung bearbeiten</translation>
    </message>
    <message>
        <source>Create a new address</source>
        <translation>Eine neue Adresse anlegen</translation>
    </message>
    <message>
        <source>&amp;New</source>
        <translation>&amp;Neu</translation>
    </message>
    <message>
        <source>Copy the currently selected address to the system clipboard</source>
        <translation>Die gewählte Adresse in die Zwischenablage kopieren</translation>
    </message>
    <message>
        <source>&amp;Copy</source>
        <translation>&amp;Kopieren</translation>
    </message>
    <message>
        <source>Delete the currently selected address from the list</source>
        <translation>Die gewählte Adresse aus der Liste löschen</translation>
    </message>
    <message>
        <source>&amp;Delete</source>
        <translation>&amp;Löschen</translation>
    </message>
    <message>
        <source>Export the data in the current tab to a file</source>
        <translation>Die Daten dieser Seite in eine Datei exportieren</translation>
    </message>
    <message>
        <source>&amp;Export</source>
        <translation>E&amp;xportieren</translation>
    </message>
    <message>
        <source>C&amp;lose</source>
        <translation>&amp;Schließen</translation>
    </message>
    <message>
        <source>These are your VRX addresses for sending payments. Always check the amount and the receiving address before sending coins.</source>
        <translation>An diese VRX-Adressen zahlen Sie. Prüfen Sie vor jeder Überweisung den Betrag und die Adresse des Empfängers.</translation>
    </message>
    <message>
        <source>These are your VRX addresses for receiving payments. It is recommended to use a new receiving address for each transaction.</source>
        <translation>An diese VRX-Adressen werden Sie bezahlt. Am besten verwenden Sie für jede Zahlung eine neue.</translation>
    </message>
    <message>
        <source>Sending addresses</source>
        <translation>Zieladressen</translation>
    </message>
    <message>
        <source>Receiving addresses</source>
        <translation>Empfangsadressen</translation>
    </message>
    <message>
        <source>Choose the address to send coins to</source>
        <translation>Wählen Sie die Adresse, an die Sie zahlen</translation>
    </message>
    <message>
        <source>Choose the address to receive coins with</source>
        <translation>Wählen Sie die Adresse, an die Sie bezahlt werden</translation>
    </message>
    <message>
        <source>C&amp;hoose</source>
        <translation>&amp;Auswählen</translation>
    </message>
    <message>
        <source>&amp;Copy Address</source>
        <translation>Adresse &amp;kopieren</translation>
    </message>
    <message>
        <source>Copy &amp;Label</source>
        <translation>&amp;Bezeichnung kopieren</translation>
    </message>
    <message>
        <source>&amp;Edit</source>
        <translation>B&amp;earbeiten</translation>
    </message>
    <message>
        <source>Export Address List</source>
        <translation>Adressliste exportieren</translation>
    </message>
    <message>
        <source>Comma separated file (*.csv)</source>
        <translation>Durch Kommas getrennte Werte (*.csv)</translation>
    </message>
    <message>
        <source>Exporting Failed</source>
        <translation>Export fehlgeschlagen</translation>
    </message>
    <message>
        <source>There was an error trying to save the address list to %1. Please try again.</source>
        <translation>Die Adressliste konnte nicht unter %1 gespeichert werden. Bitte versuchen Sie es noch einmal.</translation>
    </message>
</context>
<context>
    <name>AddressTableModel</name>
    <message>
        <source>(no label)</source>
        <translation>(keine Bezeichnung)</translation>
    </message>
    <message>
        <source>Label</source>
        <translation>Bezeichnung</translation>
    </message>
    <message>
        <source>Address</source>
        <translation>Adresse</translation>
    </message>
</context>
<context>
    <name>AskPassphraseDialog</name>
    <message>
        <source>Enter passphrase</source>
        <translation>Passphrase</translation>
    </message>
    <message>
        <source>New passphrase</source>
        <translation>Neue Passphrase</translation>
    </message>
    <message>
        <source>Repeat new passphrase</source>
        <translation>Neue Passphrase noch einmal</translation>
    </message>
    <message>
        <source>Serves to disable the trivial sendmoney when OS account compromised. Provides no real security.</source>
        <translation>Verhindert einfache Überweisungen durch jemanden, der an Ihr Benutzerkonto gelangt. Wirklich sicher ist das nicht.</translation>
    </message>
    <message>
        <source>For staking only</source>
        <translation>Nur zum Staken</translation>
    </message>
    <message>
        <source>Encrypt wallet</source>
        <translation>Wallet verschlüsseln</translation>
    </message>
    <message>
        <source>Enter the new passphrase to the wallet.&lt;br/&gt;Please use a passphrase of &lt;b&gt;ten or more random characters&lt;/b&gt;, or &lt;b&gt;eight or more words&lt;/b&gt;.</source>
        <translation>Geben Sie die neue Passphrase der Wallet ein.&lt;br/&gt;Verwenden Sie &lt;b&gt;mindestens zehn zufällige Zeichen&lt;/b&gt; oder &lt;b&gt;mindestens acht Wörter&lt;/b&gt;.</translation>
    </message>
    <message>
        <source>Unlock wallet</source>
        <translation>Die Wallet entsperren</translation>
    </message>
    <message>
        <source>This operation needs your wallet passphrase to unlock the wallet.</source>
        <translation>Dafür muss die Wallet mit Ihrer Passphrase entsperrt werden.</translation>
    </message>
    <message>
        <source>Change passphrase</source>
        <translation>Passphrase ändern</translation>
    </message>
    <message>
        <source>Enter the old and new passphrase to the wallet.</source>
        <translation>Geben Sie die alte und die neue Passphrase der Wallet ein.</translation>
    </message>
    <message>
        <source>Wallet encryption failed</source>
        <translation>Verschlüsseln der Wallet fehlgeschlagen</translation>
    </message>
    <message>
        <source>The supplied passphrases do not match.</source>
        <translation>Die Passphrasen stimmen nicht überein.</translation>
    </message>
    <message>
        <source>Warning: If you encrypt your wallet and lose your passphrase, you will &lt;b&gt;LOSE ALL OF YOUR VRX&lt;/b&gt;!</source>
        <translation>Warnung: Wenn Sie Ihre Wallet verschlüsseln und die Passphrase verlieren, &lt;b&gt;VERLIEREN SIE ALLE IHRE VRX&lt;/b&gt;!</translation>
    </message>
    <message>
        <source>Are you sure you wish to encrypt your wallet?</source>
        <translation>Möchten Sie Ihre Wallet wirklich verschlüsseln?</translation>
    </message>
    <message>
        <source>Confirm wallet encryption</source>
        <translation>Verschlüsseln bestätigen</translation>
    </message>
    <message>
        <source>Wallet encryption failed due to an internal error. Your wallet was not encrypted.</source>
        <translation>Ein interner Fehler ist aufgetreten. Ihre Wallet wurde nicht verschlüsselt.</translation>
    </message>
    <message>
        <source>Varnex will close now to finish the encryption process. Remember that encrypting your wallet cannot fully protect your VRXs from being stolen by malware infecting your computer.</source>
        <translation>Varnex wird jetzt beendet, um das Verschlüsseln abzuschließen. Auch eine verschlüsselte Wallet schützt Ihre VRX nicht völlig vor Schadsoftware auf Ihrem Computer.</translation>
    </message>
    <message>
        <source>Wallet encrypted</source>
        <translation>Wallet verschlüsselt</translation>
    </message>
    <message>
        <source>Wallet unlock failed</source>
        <translation>Entsperren der Wallet fehlgeschlagen</translation>
    </message>
    <message>
        <source>The passphrase entered for the wallet decryption was incorrect.</source>
        <translation>Die Passphrase ist falsch.</translation>
    </message>
    <message>
        <source>Wallet passphrase was successfully changed.</source>
        <translation>Die Passphrase der Wallet ist geändert.</translation>
    </message>
    <message>
        <source>Warning: The Caps Lock key is on!</source>
        <translation>Warnung: Die Feststelltaste ist an!</translation>
    </message>
</context>
<context>
    <name>Bip38ToolDialog</name>
    <message>
        <source>BIP 38 Tool</source>
        <translation>BIP-38-Werkzeug</translation>
    </message>
    <message>
        <source>&amp;BIP 38 Encrypt</source>
        <translation>&amp;BIP 38 verschlüsseln</translation>
    </message>
    <message>
        <source>Enter a VRX Address that you would like to encrypt using BIP 38. Enter a passphrase in the middle box. Press encrypt to compute the encrypted private key.</source>
        <translation>Geben Sie die VRX-Adresse ein, deren Schlüssel Sie nach BIP 38 verschlüsseln möchten, und im mittleren Feld eine Passphrase. Die Schaltfläche darunter berechnet dann den verschlüsselten privaten Schlüssel.</translation>
    </message>
    <message>
        <source>Address:</source>
        <translation>Adresse:</translation>
    </message>
    <message>
        <source>The VRX address to encrypt</source>
        <translation>Die VRX-Adresse, deren Schlüssel verschlüsselt wird</translation>
    </message>
    <message>
        <source>Choose previously used address</source>
        <translation>Eine Adresse aus dem Adressbuch wählen</translation>
    </message>
    <message>
        <source>Paste address from clipboard</source>
        <translation>Adresse aus der Zwischenablage einfügen</translation>
    </message>
    <message>
        <source>Passphrase: </source>
        <translation>Passphrase: </translation>
    </message>
    <message>
        <source>Encrypted Key:</source>
        <translation>Verschlüsselt:</translation>
    </message>
    <message>
        <source>Encrypt the private key for this VRX address</source>
        <translation>Den privaten Schlüssel dieser VRX-Adresse verschlüsseln</translation>
    </message>
    <message>
        <source>Encrypt &amp;Key</source>
        <translation>&amp;Verschlüsseln</translation>
    </message>
    <message>
        <source>Reset all fields</source>
        <translation>Alle Felder leeren</translation>
    </message>
    <message>
        <source>C&amp;lear All</source>
        <translation>Alles &amp;leeren</translation>
    </message>
    <message>
        <source>BIP 38 &amp;Decrypt</source>
        <translation>BIP 38 &amp;entschlüsseln</translation>
    </message>
    <message>
        <source>Enter the BIP 38 encrypted private key. Enter the passphrase in the middle box. Click Decrypt Key to compute the private key. After the key is decrypted, clicking &apos;Import Address&apos; will add this private key to the wallet.</source>
        <translation>Geben Sie den nach BIP 38 verschlüsselten privaten Schlüssel ein und im mittleren Feld die Passphrase. „Entschlüsseln“ berechnet den privaten Schlüssel. „Adresse importieren“ nimmt ihn dann in die Wallet auf.</translation>
    </message>
    <message>
        <source>The encrypted private key</source>
        <translation>Der verschlüsselte private Schlüssel</translation>
    </message>
    <message>
        <source>Decrypt the entered key using the passphrase</source>
        <translation>Den eingegebenen Schlüssel mit der Passphrase entschlüsseln</translation>
    </message>
    <message>
        <source>Decrypt &amp;Key</source>
        <translation>E&amp;ntschlüsseln</translation>
    </message>
    <message>
        <source>Decrypted Key:</source>
        <translation>Entschlüsselt:</translation>
    </message>
    <message>
        <source>Import Address</source>
        <translation>Adresse importieren</translation>
    </message>
    <message>
        <source>Click &quot;Decrypt Key&quot; to compute key</source>
        <translation>„Entschlüsseln“ berechnet den Schlüssel</translation>
    </message>
    <message>
        <source>The entered passphrase is invalid. </source>
        <translation>Die Passphrase ist ungültig. </translation>
    </message>
    <message>
        <source>%1 is not valid</source>
        <translation>%1 ist nicht erlaubt</translation>
    </message>
    <message>
        <source>Allowed: 0-9,a-z,A-Z,</source>
        <translation>Erlaubt: 0-9,a-z,A-Z,</translation>
    </message>
    <message>
        <source>The entered address is invalid.</source>
        <translation>Die Adresse ist ungültig.</translation>
    </message>
    <message>
        <source>Please check the address and try again.</source>
        <translation>Bitte prüfen Sie die Adresse und versuchen Sie es noch einmal.</translation>
    </message>
    <message>
        <source>The entered address does not refer to a key.</source>
        <translation>Zu dieser Adresse gehört kein Schlüssel.</translation>
    </message>
    <message>
        <source>Wallet unlock was cancelled.</source>
        <translation>Die Wallet wurde nicht entsperrt.</translation>
    </message>
    <message>
        <source>Private key for the entered address is not available.</source>
        <translation>Der private Schlüssel dieser Adresse ist nicht vorhanden.</translation>
    </message>
    <message>
        <source>Failed to decrypt.</source>
        <translation>Der Schlüssel konnte nicht entschlüsselt werden.</translation>
    </message>
    <message>
        <source>Please check the key and passphrase and try again.</source>
        <translation>Bitte prüfen Sie Schlüssel und Passphrase und versuchen Sie es noch einmal.</translation>
    </message>
    <message>
        <source>Data Not Valid.</source>
        <translation>Die Angaben sind ungültig.</translation>
    </message>
    <message>
        <source>Please try again.</source>
        <translation>Bitte versuchen Sie es noch einmal.</translation>
    </message>
    <message>
        <source>Please wait while key is imported</source>
        <translation>Bitte warten Sie, während der Schlüssel importiert wird</translation>
    </message>
    <message>
        <source>Successfully Added Private Key To Wallet</source>
        <translation>Der private Schlüssel ist jetzt in der Wallet</translation>
    </message>
    <message>
        <source>Key Already Held By Wallet</source>
        <translation>Die Wallet hat diesen Schlüssel schon</translation>
    </message>
    <message>
        <source>Error Adding Key To Wallet</source>
        <translation>Der Schlüssel konnte nicht in die Wallet aufgenommen werden</translation>
    </message>
    <message>
        <source>The key is in the wallet, but some of its transactions may be missing. The next start looks for them again.</source>
        <translation>Der Schlüssel ist in der Wallet, aber einige seiner Transaktionen können fehlen. Der nächste Start sucht sie noch einmal.</translation>
    </message>
</context>
<context>
    <name>BlockExplorer</name>
    <message>
        <source>Blockchain Explorer</source>
        <translation>Block-Explorer</translation>
    </message>
    <message>
        <source>Back</source>
        <translation>Zurück</translation>
    </message>
    <message>
        <source>Forward</source>
        <translation>Vor</translation>
    </message>
    <message>
        <source>Address / Block / Transaction</source>
        <translation>Adresse / Block / Transaktion</translation>
    </message>
    <message>
        <source>Search</source>
        <translation>Suchen</translation>
    </message>
    <message>
        <source>Not all transactions will be shown. To view all transactions you need to set txindex=1 in the configuration file (varnex.conf).</source>
        <translation>Es werden nicht alle Transaktionen gezeigt. Um alle zu sehen, setzen Sie txindex=1 in der Konfigurationsdatei (varnex.conf).</translation>
    </message>
    <message>
        <source>Block</source>
        <translation>Block</translation>
    </message>
    <message>
        <source>This block is not on the disk.</source>
        <translation>Dieser Block liegt nicht auf der Festplatte.</translation>
    </message>
    <message>
        <source>Hash</source>
        <translation>Hash</translation>
    </message>
    <message>
        <source>From</source>
        <translation>Von</translation>
    </message>
    <message>
        <source>Amount</source>
        <translation>Betrag</translation>
    </message>
    <message>
        <source>To</source>
        <translation>An</translation>
    </message>
    <message>
        <source>Height</source>
        <translation>Höhe</translation>
    </message>
    <message>
        <source>Size</source>
        <translation>Größe</translation>
    </message>
    <message>
        <source>Number of Transactions</source>
        <translation>Anzahl der Transaktionen</translation>
    </message>
    <message>
        <source>Value Out</source>
        <translation>Überwiesen</translation>
    </message>
    <message>
        <source>Fees</source>
        <translation>Gebühren</translation>
    </message>
    <message>
        <source>Generated</source>
        <translation>Erzeugt</translation>
    </message>
    <message>
        <source>Timestamp</source>
        <translation>Zeitpunkt</translation>
    </message>
    <message>
        <source>Difficulty</source>
        <translation>Schwierigkeit</translation>
    </message>
    <message>
        <source>Bits</source>
        <translation>Bits</translation>
    </message>
    <message>
        <source>Nonce</source>
        <translation>Nonce</translation>
    </message>
    <message>
        <source>Version</source>
        <translation>Version</translation>
    </message>
    <message>
        <source>Merkle Root</source>
        <translation>Merkle-Wurzel</translation>
    </message>
    <message>
        <source>Transactions</source>
        <translation>Transaktionen</translation>
    </message>
    <message>
        <source>Taken from</source>
        <translation>Genommen aus</translation>
    </message>
    <message>
        <source>Address</source>
        <translation>Adresse</translation>
    </message>
    <message>
        <source>unknown</source>
        <translation>unbekannt</translation>
    </message>
    <message>
        <source>Redeemed in</source>
        <translation>Ausgegeben in</translation>
    </message>
    <message>
        <source>In Block</source>
        <translation>In Block</translation>
    </message>
    <message>
        <source>Input</source>
        <translation>Eingang</translation>
    </message>
    <message>
        <source>Output</source>
        <translation>Ausgang</translation>
    </message>
    <message>
        <source>Transaction</source>
        <translation>Transaktion</translation>
    </message>
    <message>
        <source>Inputs</source>
        <translation>Eingaben</translation>
    </message>
    <message>
        <source>Outputs</source>
        <translation>Ausgänge</translation>
    </message>
    <message>
        <source>Date</source>
        <translation>Datum</translation>
    </message>
    <message>
        <source>Delta</source>
        <translation>Änderung</translation>
    </message>
    <message>
        <source>Balance</source>
        <translation>Guthaben</translation>
    </message>
    <message>
        <source>Transactions to/from</source>
        <translation>Transaktionen an/von</translation>
    </message>
    <message>
        <source>Non-standard script</source>
        <translation>Ungewöhnliches Skript</translation>
    </message>
</context>
<context>
    <name>ClientModel</name>
    <message>
        <source>Total: %1 (IPv4: %2 / IPv6: %3 / Tor: %4 / Unknown: %5)</source>
        <translation>Gesamt: %1 (IPv4: %2 / IPv6: %3 / Tor: %4 / Unbekannt: %5)</translation>
    </message>
    <message>
        <source>Network Alert</source>
        <translation>Warnung des Netzwerks</translation>
    </message>
</context>
<context>
    <name>CoinControlDialog</name>
    <message>
        <source>Coin Selection</source>
        <translation>Münzauswahl</translation>
    </message>
    <message>
        <source>Quantity:</source>
        <translation>Anzahl:</translation>
    </message>
    <message>
        <source>Bytes:</source>
        <translation>Bytes:</translation>
    </message>
    <message>
        <source>Priority:</source>
        <translation>Priorität:</translation>
    </message>
    <message>
        <source>medium</source>
        <translation>mittel</translation>
    </message>
    <message>
        <source>Amount:</source>
        <translation>Betrag:</translation>
    </message>
    <message>
        <source>Fee:</source>
        <translation>Gebühr:</translation>
    </message>
    <message>
        <source>After Fee:</source>
        <translation>Nach Gebühr:</translation>
    </message>
    <message>
        <source>Change:</source>
        <translation>Wechselgeld:</translation>
    </message>
    <message>
        <source>Dust:</source>
        <translation>Staub:</translation>
    </message>
    <message>
        <source>no</source>
        <translation>nein</translation>
    </message>
    <message>
        <source>(un)select all</source>
        <translation>Alle an/aus</translation>
    </message>
    <message>
        <source>toggle lock state</source>
        <translation>Sperren umkehren</translation>
    </message>
    <message>
        <source>Tree mode</source>
        <translation>Nach Adressen</translation>
    </message>
    <message>
        <source>List mode</source>
        <translation>Als Liste</translation>
    </message>
    <message>
        <source>Amount</source>
        <translation>Betrag</translation>
    </message>
    <message>
        <source>Received with label</source>
        <translation>Empfangen über</translation>
    </message>
    <message>
        <source>Received with address</source>
        <translation>Empfangen an Adresse</translation>
    </message>
    <message>
        <source>Type</source>
        <translation>Art</translation>
    </message>
    <message>
        <source>Date</source>
        <translation>Datum</translation>
    </message>
    <message>
        <source>Confirmations</source>
        <translation>Bestätigungen</translation>
    </message>
    <message>
        <source>Confirmed</source>
        <translation>Bestätigt</translation>
    </message>
    <message>
        <source>Priority</source>
        <translation>Priorität</translation>
    </message>
    <message>
        <source>(%1 locked)</source>
        <translation>(%1 gesperrt)</translation>
    </message>
    <message>
        <source>Please switch to &quot;List mode&quot; to use this function.</source>
        <translation>Das geht nur in der Ansicht „Als Liste“.</translation>
    </message>
    <message>
        <source>Copy address</source>
        <translation>Adresse kopieren</translation>
    </message>
    <message>
        <source>Copy label</source>
        <translation>Bezeichnung kopieren</translation>
    </message>
    <message>
        <source>Copy amount</source>
        <translation>Betrag kopieren</translation>
    </message>
    <message>
        <source>Copy transaction ID</source>
        <translation>Transaktions-ID kopieren</translation>
    </message>
    <message>
        <source>Lock unspent</source>
        <translation>Sperren</translation>
    </message>
    <message>
        <source>Unlock unspent</source>
        <translation>Entsperren</translation>
    </message>
    <message>
        <source>(no label)</source>
        <translation>(keine Bezeichnung)</translation>
    </message>
    <message>
        <source>(change)</source>
        <translation>(Wechselgeld)</translation>
    </message>
    <message>
        <source>change from %1 (%2)</source>
        <translation>Wechselgeld von %1 (%2)</translation>
    </message>
    <message>
        <source>highest</source>
        <translation>am höchsten</translation>
    </message>
    <message>
        <source>higher</source>
        <translation>sehr hoch</translation>
    </message>
    <message>
        <source>high</source>
        <translation>hoch</translation>
    </message>
    <message>
        <source>medium-high</source>
        <translation>mittelhoch</translation>
    </message>
    <message>
        <source>low-medium</source>
        <translation>mäßig</translation>
    </message>
    <message>
        <source>low</source>
        <translation>niedrig</translation>
    </message>
    <message>
        <source>lower</source>
        <translation>sehr niedrig</translation>
    </message>
    <message>
        <source>lowest</source>
        <translation>am niedrigsten</translation>
    </message>
    <message>
        <source>none</source>
        <translation>keine</translation>
    </message>
    <message>
        <source>This means a fee of at least %1 per kB is required.</source>
        <translation>Dann ist eine Gebühr von mindestens %1 je kB nötig.</translation>
    </message>
    <message>
        <source>This label turns red, if the transaction size is greater than 1000 bytes.</source>
        <translation>Wird rot, wenn die Transaktion größer als 1000 Bytes ist.</translation>
    </message>
    <message>
        <source>Can vary +/- 1 byte per input.</source>
        <translation>Kann je Eingang um 1 Byte abweichen.</translation>
    </message>
    <message>
        <source>Transactions with higher priority are more likely to get included into a block.</source>
        <translation>Transaktionen mit höherer Priorität kommen eher in einen Block.</translation>
    </message>
    <message>
        <source>This label turns red, if the priority is smaller than &quot;medium&quot;.</source>
        <translation>Wird rot, wenn die Priorität niedriger als „mittel“ ist.</translation>
    </message>
    <message>
        <source>This label turns red, if any recipient receives an amount smaller than %1.</source>
        <translation>Wird rot, wenn ein Empfänger weniger als %1 bekommt.</translation>
    </message>
    <message>
        <source>Can vary +/- %1 uvrx per input.</source>
        <translation>Kann je Eingang um %1 uVRX abweichen.</translation>
    </message>
    <message>
        <source>yes</source>
        <translation>ja</translation>
    </message>
    <message>
        <source>Copy quantity</source>
        <translation>Anzahl kopieren</translation>
    </message>
    <message>
        <source>Copy fee</source>
        <translation>Gebühr kopieren</translation>
    </message>
    <message>
        <source>Copy after fee</source>
        <translation>Betrag nach Gebühr kopieren</translation>
    </message>
    <message>
        <source>Copy bytes</source>
        <translation>Bytes kopieren</translation>
    </message>
    <message>
        <source>Copy priority</source>
        <translation>Priorität kopieren</translation>
    </message>
    <message>
        <source>Copy dust</source>
        <translation>Staub kopieren</translation>
    </message>
    <message>
        <source>Copy change</source>
        <translation>Wechselgeld kopieren</translation>
    </message>
</context>
<context>
    <name>EditAddressDialog</name>
    <message>
        <source>&amp;Label</source>
        <translation>&amp;Bezeichnung</translation>
    </message>
    <message>
        <source>The label associated with this address list entry</source>
        <translation>Die Bezeichnung zu dieser Adresse</translation>
    </message>
    <message>
        <source>&amp;Address</source>
        <translation>A&amp;dresse</translation>
    </message>
    <message>
        <source>The address associated with this address list entry. This can only be modified for sending addresses.</source>
        <translation>Die Adresse dieses Eintrags. Ändern lassen sich nur Zieladressen.</translation>
    </message>
    <message>
        <source>New receiving address</source>
        <translation>Neue Empfangsadresse</translation>
    </message>
    <message>
        <source>New sending address</source>
        <translation>Neue Zieladresse</translation>
    </message>
    <message>
        <source>Edit receiving address</source>
        <translation>Empfangsadresse bearbeiten</translation>
    </message>
    <message>
        <source>Edit sending address</source>
        <translation>Zieladresse bearbeiten</translation>
    </message>
    <message>
        <source>The entered address &quot;%1&quot; is not a valid VRX address.</source>
        <translation>„%1“ ist keine gültige VRX-Adresse.</translation>
    </message>
    <message>
        <source>The entered address &quot;%1&quot; is already in the address book.</source>
        <translation>Die Adresse „%1“ steht schon im Adressbuch.</translation>
    </message>
    <message>
        <source>Could not unlock wallet.</source>
        <translation>Die Wallet konnte nicht entsperrt werden.</translation>
    </message>
    <message>
        <source>New key generation failed.</source>
        <translation>Es konnte kein neuer Schlüssel erzeugt werden.</translation>
    </message>
</context>
<context>
    <name>HelpMessageDialog</name>
    <message>
        <source>Varnex Core</source>
        <translation>Varnex Core</translation>
    </message>
    <message>
        <source>version</source>
        <translation>Version</translation>
    </message>
    <message>
        <source>(%1-bit)</source>
        <translation>(%1 Bit)</translation>
    </message>
    <message>
        <source>About Varnex Core</source>
        <translation>Über Varnex Core</translation>
    </message>
    <message>
        <source>Command-line options</source>
        <translation>Befehlszeilenoptionen</translation>
    </message>
    <message>
        <source>Usage:</source>
        <translation>Aufruf:</translation>
    </message>
    <message>
        <source>command-line options</source>
        <translation>Befehlszeilenoptionen</translation>
    </message>
</context>
<context>
    <name>Intro</name>
    <message>
        <source>Welcome</source>
        <translation>Willkommen</translation>
    </message>
    <message>
        <source>Welcome to Varnex Core.</source>
        <translation>Willkommen bei Varnex Core.</translation>
    </message>
    <message>
        <source>As this is the first time the program is launched, you can choose where Varnex Core will store its data.</source>
        <translation>Das Programm startet zum ersten Mal. Sie können wählen, wo Varnex Core seine Daten ablegt.</translation>
    </message>
    <message>
        <source>Varnex Core will download and store a copy of the Varnex block chain. At least %1GB of data will be stored in this directory, and it will grow over time. The wallet will also be stored in this directory.</source>
        <translation>Varnex Core lädt eine Kopie der Varnex-Blockchain herunter und speichert sie. In diesem Verzeichnis werden mindestens %1 GB Daten abgelegt, mit der Zeit mehr. Auch die Wallet liegt in diesem Verzeichnis.</translation>
    </message>
    <message>
        <source>Use the default data directory</source>
        <translation>Das Standardverzeichnis verwenden</translation>
    </message>
    <message>
        <source>Use a custom data directory:</source>
        <translation>Ein anderes Verzeichnis verwenden:</translation>
    </message>
    <message>
        <source>Choose data directory</source>
        <translation>Datenverzeichnis wählen</translation>
    </message>
    <message>
        <source>Error: Specified data directory &quot;%1&quot; cannot be created.</source>
        <translation>Fehler: Das Datenverzeichnis „%1“ kann nicht angelegt werden.</translation>
    </message>
    <message>
        <source>Varnex Core</source>
        <translation>Varnex Core</translation>
    </message>
    <message>
        <source>A new data directory will be created.</source>
        <translation>Ein neues Datenverzeichnis wird angelegt.</translation>
    </message>
    <message>
        <source>Directory already exists. Add %1 if you intend to create a new directory here.</source>
        <translation>Das Verzeichnis gibt es schon. Fügen Sie %1 an, wenn Sie hier ein neues anlegen wollen.</translation>
    </message>
    <message>
        <source>name</source>
        <translation>Name</translation>
    </message>
    <message>
        <source>Path already exists, and is not a directory.</source>
        <translation>Den Pfad gibt es schon, und er ist kein Verzeichnis.</translation>
    </message>
    <message>
        <source>Cannot create data directory here.</source>
        <translation>Hier kann kein Datenverzeichnis angelegt werden.</translation>
    </message>
    <message>
        <source>Error</source>
        <translation>Fehler</translation>
    </message>
    <message>
        <source>%1 GB of free space available</source>
        <translation>%1 GB freier Speicherplatz</translation>
    </message>
    <message>
        <source>(of %1 GB needed)</source>
        <translation>(von %1 GB, die nötig sind)</translation>
    </message>
</context>
<context>
    <name>MasternodeList</name>
    <message>
        <source>My Masternodes</source>
        <translation>Meine Masternodes</translation>
    </message>
    <message>
        <source>Note: Status of your masternodes in local wallet can potentially be slightly incorrect.&lt;br /&gt;Always wait for wallet to sync additional data and then double check from another node&lt;br /&gt;if your node should be running but you still see &quot;MISSING&quot; in &quot;Status&quot; field.</source>
        <translation>Hinweis: Der hier gezeigte Status Ihrer Masternodes kann etwas ungenau sein.&lt;br /&gt;Warten Sie immer, bis die Wallet alle weiteren Daten hat, und sehen Sie dann auf einem anderen Knoten nach,&lt;br /&gt;wenn Ihr Masternode laufen müsste, unter „Status“ aber noch „MISSING“ steht.</translation>
    </message>
    <message>
        <source>Alias</source>
        <translation>Alias</translation>
    </message>
    <message>
        <source>Address</source>
        <translation>Adresse</translation>
    </message>
    <message>
        <source>Protocol</source>
        <translation>Protokoll</translation>
    </message>
    <message>
        <source>Status</source>
        <translation>Status</translation>
    </message>
    <message>
        <source>Active</source>
        <translation>Aktiv</translation>
    </message>
    <message>
        <source>Last Seen (UTC)</source>
        <translation>Zuletzt gesehen (UTC)</translation>
    </message>
    <message>
        <source>Pubkey</source>
        <translation>Öffentlicher Schlüssel</translation>
    </message>
    <message>
        <source>Start a&amp;lias</source>
        <translation>Alias s&amp;tarten</translation>
    </message>
    <message>
        <source>Start &amp;all</source>
        <translation>&amp;Alle starten</translation>
    </message>
    <message>
        <source>Start &amp;MISSING</source>
        <translation>Fehle&amp;nde starten</translation>
    </message>
    <message>
        <source>&amp;Update status</source>
        <translation>Status akt&amp;ualisieren</translation>
    </message>
    <message>
        <source>Status will be updated automatically in (sec):</source>
        <translation>Nächste Aktualisierung in (s):</translation>
    </message>
    <message>
        <source>All Masternodes</source>
        <translation>Alle Masternodes</translation>
    </message>
    <message>
        <source>Filter List:</source>
        <translation>Liste filtern:</translation>
    </message>
    <message>
        <source>Filter masternode list</source>
        <translation>Liste der Masternodes filtern</translation>
    </message>
    <message>
        <source>Node Count:</source>
        <translation>Anzahl:</translation>
    </message>
    <message>
        <source>Failed to start %1. Error: %2</source>
        <translation>%1 konnte nicht gestartet werden. Fehler: %2</translation>
    </message>
    <message>
        <source>Please wait... %1</source>
        <translation>Bitte warten … %1</translation>
    </message>
    <message>
        <source>Updating...</source>
        <translation>Wird aktualisiert …</translation>
    </message>
    <message>
        <source>Start alias</source>
        <translation>Alias starten</translation>
    </message>
    <message>
        <source>Confirm masternode start</source>
        <translation>Start des Masternodes bestätigen</translation>
    </message>
    <message>
        <source>Are you sure you want to start masternode %1?</source>
        <translation>Möchten Sie den Masternode %1 wirklich starten?</translation>
    </message>
    <message>
        <source>Confirm all masternodes start</source>
        <translation>Start aller Masternodes bestätigen</translation>
    </message>
    <message>
        <source>Are you sure you want to start ALL masternodes?</source>
        <translation>Möchten Sie wirklich ALLE Masternodes starten?</translation>
    </message>
    <message>
        <source>Command is not available right now</source>
        <translation>Der Befehl ist im Moment nicht verfügbar</translation>
    </message>
    <message>
        <source>You can&apos;t use this command until masternode list is synced</source>
        <translation>Dieser Befehl geht erst, wenn die Liste der Masternodes vollständig ist</translation>
    </message>
    <message>
        <source>Confirm missing masternodes start</source>
        <translation>Start fehlender Masternodes bestätigen</translation>
    </message>
    <message>
        <source>Are you sure you want to start MISSING masternodes?</source>
        <translation>Möchten Sie die FEHLENDEN Masternodes wirklich starten?</translation>
    </message>
    <message>
        <source>Successfully started masternode.</source>
        <translation>Der Masternode wurde gestartet.</translation>
    </message>
    <message>
        <source>Failed to start masternode.&lt;br&gt;Error: %1</source>
        <translation>Der Masternode konnte nicht gestartet werden.&lt;br&gt;Fehler: %1</translation>
    </message>
    <message>
        <source>Alias: %1</source>
        <translation>Alias: %1</translation>
    </message>
    <message>
        <source>Successfully started %1 masternodes, failed to start %2, total %3</source>
        <translation>%1 Masternodes gestartet, %2 nicht gestartet, insgesamt %3</translation>
    </message>
</context>
<context>
    <name>MertuneGUI</name>
    <message>
        <source>Varnex Core</source>
        <translation>Varnex Core</translation>
    </message>
    <message>
        <source>Wallet</source>
        <translation>Wallet</translation>
    </message>
    <message>
        <source>&amp;File</source>
        <translation>&amp;Datei</translation>
    </message>
    <message>
        <source>E&amp;xit</source>
        <translation>&amp;Beenden</translation>
    </message>
    <message>
        <source>Node</source>
        <translation>Knoten</translation>
    </message>
    <message>
        <source>&amp;Transactions</source>
        <translation>&amp;Transaktionen</translation>
    </message>
    <message>
        <source>Browse transaction history</source>
        <translation>Den Verlauf der Transaktionen ansehen</translation>
    </message>
    <message>
        <source>&amp;Backup Wallet...</source>
        <translation>Wallet &amp;sichern …</translation>
    </message>
    <message>
        <source>Backup wallet to another location</source>
        <translation>Die Wallet an einem anderen Ort sichern</translation>
    </message>
    <message>
        <source>&amp;Lock Wallet</source>
        <translation>Wallet s&amp;perren</translation>
    </message>
    <message>
        <source>&amp;Options...</source>
        <translation>&amp;Optionen …</translation>
    </message>
    <message>
        <source>Modify configuration options for Varnex</source>
        <translation>Die Einstellungen von Varnex ändern</translation>
    </message>
    <message>
        <source>Open Wallet &amp;Configuration File</source>
        <translation>&amp;Konfigurationsdatei öffnen</translation>
    </message>
    <message>
        <source>Open configuration file</source>
        <translation>Die Konfigurationsdatei öffnen</translation>
    </message>
    <message>
        <source>Open &amp;Masternode Configuration File</source>
        <translation>&amp;Masternode-Konfiguration öffnen</translation>
    </message>
    <message>
        <source>Open Masternode configuration file</source>
        <translation>Die Masternode-Konfigurationsdatei öffnen</translation>
    </message>
    <message>
        <source>Show Automatic &amp;Backups</source>
        <translation>Automatische &amp;Sicherungen zeigen</translation>
    </message>
    <message>
        <source>Show automatically created wallet backups</source>
        <translation>Automatisch angelegte Sicherungen der Wallet zeigen</translation>
    </message>
    <message>
        <source>&amp;Command-line options</source>
        <translation>&amp;Befehlszeilenoptionen</translation>
    </message>
    <message>
        <source>Show the Varnex Core help message to get a list with possible Varnex command-line options</source>
        <translation>Die Hilfe von Varnex Core mit allen Befehlszeilenoptionen zeigen</translation>
    </message>
    <message>
        <source>&amp;About Varnex Core</source>
        <translation>&amp;Über Varnex Core</translation>
    </message>
    <message>
        <source>Show information about Varnex Core</source>
        <translation>Informationen über Varnex Core zeigen</translation>
    </message>
    <message>
        <source>About &amp;Qt</source>
        <translation>Über &amp;Qt</translation>
    </message>
    <message>
        <source>Show information about Qt</source>
        <translation>Informationen über Qt zeigen</translation>
    </message>
    <message>
        <source>&amp;Show / Hide</source>
        <translation>&amp;Zeigen / Verbergen</translation>
    </message>
    <message>
        <source>Show or hide the main Window</source>
        <translation>Das Hauptfenster zeigen oder verbergen</translation>
    </message>
    <message>
        <source>Quit application</source>
        <translation>Das Programm beenden</translation>
    </message>
    <message>
        <source>&amp;Settings</source>
        <translation>&amp;Einstellungen</translation>
    </message>
    <message>
        <source>&amp;Tools</source>
        <translation>&amp;Werkzeuge</translation>
    </message>
    <message>
        <source>&amp;Help</source>
        <translation>&amp;Hilfe</translation>
    </message>
    <message>
        <source>Tabs toolbar</source>
        <translation>Symbolleiste der Seiten</translation>
    </message>
    <message>
        <source>Varnex Core client</source>
        <translation>Varnex-Core-Programm</translation>
    </message>
    <message>
        <source>&amp;Overview</source>
        <translation>&amp;Übersicht</translation>
    </message>
    <message>
        <source>Show general overview of wallet</source>
        <translation>Einen Überblick über die Wallet zeigen</translation>
    </message>
    <message>
        <source>&amp;Send</source>
        <translation>Ü&amp;berweisen</translation>
    </message>
    <message>
        <source>Send coins to a VRX address</source>
        <translation>Münzen an eine VRX-Adresse überweisen</translation>
    </message>
    <message>
        <source>&amp;Receive</source>
        <translation>&amp;Empfangen</translation>
    </message>
    <message>
        <source>Request payments (generates QR codes and varnex: URIs)</source>
        <translation>Zahlungen anfordern (erzeugt QR-Codes und varnex:-Links)</translation>
    </message>
    <message>
        <source>&amp;Sending addresses...</source>
        <translation>&amp;Zieladressen …</translation>
    </message>
    <message>
        <source>Show the list of used sending addresses and labels</source>
        <translation>Die Liste der verwendeten Zieladressen und Bezeichnungen zeigen</translation>
    </message>
    <message>
        <source>&amp;Receiving addresses...</source>
        <translation>&amp;Empfangsadressen …</translation>
    </message>
    <message>
        <source>Show the list of used receiving addresses and labels</source>
        <translation>Die Liste der verwendeten Empfangsadressen und Bezeichnungen zeigen</translation>
    </message>
    <message>
        <source>&amp;Encrypt Wallet...</source>
        <translation>Wallet &amp;verschlüsseln …</translation>
    </message>
    <message>
        <source>Encrypt the private keys that belong to your wallet</source>
        <translation>Die privaten Schlüssel Ihrer Wallet verschlüsseln</translation>
    </message>
    <message>
        <source>&amp;Change Passphrase...</source>
        <translation>&amp;Passphrase ändern …</translation>
    </message>
    <message>
        <source>Change the passphrase used for wallet encryption</source>
        <translation>Die Passphrase ändern, mit der die Wallet verschlüsselt ist</translation>
    </message>
    <message>
        <source>&amp;Unlock Wallet...</source>
        <translation>Wallet &amp;entsperren …</translation>
    </message>
    <message>
        <source>Unlock wallet</source>
        <translation>Die Wallet entsperren</translation>
    </message>
    <message>
        <source>&amp;Masternodes</source>
        <translation>&amp;Masternodes</translation>
    </message>
    <message>
        <source>Browse masternodes</source>
        <translation>Masternodes ansehen</translation>
    </message>
    <message>
        <source>&amp;Information</source>
        <translation>&amp;Informationen</translation>
    </message>
    <message>
        <source>Show diagnostic information</source>
        <translation>Diagnoseinformationen zeigen</translation>
    </message>
    <message>
        <source>&amp;Debug console</source>
        <translation>&amp;Konsole</translation>
    </message>
    <message>
        <source>Open debugging console</source>
        <translation>Die Konsole zur Fehlersuche öffnen</translation>
    </message>
    <message>
        <source>&amp;Network Monitor</source>
        <translation>&amp;Netzwerkmonitor</translation>
    </message>
    <message>
        <source>Show network monitor</source>
        <translation>Den Netzwerkmonitor zeigen</translation>
    </message>
    <message>
        <source>&amp;Peers list</source>
        <translation>&amp;Liste der Knoten</translation>
    </message>
    <message>
        <source>Show peers info</source>
        <translation>Informationen über verbundene Knoten zeigen</translation>
    </message>
    <message>
        <source>Wallet &amp;Repair</source>
        <translation>Wallet &amp;reparieren</translation>
    </message>
    <message>
        <source>Show wallet repair options</source>
        <translation>Möglichkeiten zur Reparatur der Wallet zeigen</translation>
    </message>
    <message>
        <source>&amp;Blockchain explorer</source>
        <translation>&amp;Block-Explorer</translation>
    </message>
    <message>
        <source>Block explorer window</source>
        <translation>Fenster des Block-Explorers</translation>
    </message>
    <message>
        <source>Sign &amp;message...</source>
        <translation>&amp;Nachricht signieren …</translation>
    </message>
    <message>
        <source>Sign messages with your VRX addresses to prove you own them</source>
        <translation>Nachrichten mit Ihren VRX-Adressen signieren, um zu beweisen, dass sie Ihnen gehören</translation>
    </message>
    <message>
        <source>&amp;Verify message...</source>
        <translation>Nachricht &amp;prüfen …</translation>
    </message>
    <message>
        <source>Verify messages to ensure they were signed with specified VRX addresses</source>
        <translation>Prüfen, ob Nachrichten mit bestimmten VRX-Adressen signiert wurden</translation>
    </message>
    <message>
        <source>&amp;MultiSend</source>
        <translation>&amp;MultiSend</translation>
    </message>
    <message>
        <source>MultiSend Settings</source>
        <translation>Einstellungen von MultiSend</translation>
    </message>
    <message>
        <source>&amp;BIP38 tool</source>
        <translation>&amp;BIP38-Werkzeug</translation>
    </message>
    <message>
        <source>Encrypt and decrypt private keys using a passphrase</source>
        <translation>Private Schlüssel mit einer Passphrase ver- und entschlüsseln</translation>
    </message>
    <message>
        <source>&amp;Multisignature creation...</source>
        <translation>&amp;Multisignatur-Adresse anlegen …</translation>
    </message>
    <message>
        <source>Create a new multisignature address and add it to this wallet</source>
        <translation>Eine neue Multisignatur-Adresse anlegen und in diese Wallet aufnehmen</translation>
    </message>
    <message>
        <source>&amp;Multisignature spending...</source>
        <translation>&amp;Multisignatur-Zahlung anlegen …</translation>
    </message>
    <message>
        <source>Spend from a multisignature address</source>
        <translation>Von einer Multisignatur-Adresse bezahlen</translation>
    </message>
    <message>
        <source>&amp;Multisignature signing...</source>
        <translation>&amp;Multisignatur-Zahlung signieren …</translation>
    </message>
    <message>
        <source>Sign with a multisignature address</source>
        <translation>Eine Zahlung von einer Multisignatur-Adresse signieren</translation>
    </message>
    <message>
        <source>Open &amp;URI...</source>
        <translation>&amp;Link öffnen …</translation>
    </message>
    <message>
        <source>Open a varnex: URI or payment request</source>
        <translation>Einen varnex:-Link oder eine Zahlungsaufforderung öffnen</translation>
    </message>
</context>
<context>
    <name>MultiSendDialog</name>
    <message>
        <source>MultiSend</source>
        <translation>MultiSend</translation>
    </message>
    <message>
        <source>MultiSend allows you to automatically send up to 100% of your stake or masternode reward to a list of other VRX addresses after it matures.
To Add: enter percentage to give and VRX address to add to the MultiSend vector.
To Delete: Enter address to delete and press delete.
MultiSend will not be activated unless you have clicked Activate</source>
        <translation>MultiSend verteilt bis zu 100 % Ihrer Belohnungen aus Staking oder Masternodes an andere VRX-Adressen, sobald sie reif sind.
Hinzufügen: Geben Sie den Anteil in Prozent und die VRX-Adresse ein.
Löschen: Geben Sie die Adresse ein, und klicken Sie auf „Löschen“.
MultiSend arbeitet erst, wenn Sie auf „Einschalten“ geklickt haben</translation>
    </message>
    <message>
        <source>Send For Stakes</source>
        <translation>Belohnungen aus Staking verteilen</translation>
    </message>
    <message>
        <source>Send For Masternode Rewards</source>
        <translation>Masternode-Belohnungen verteilen</translation>
    </message>
    <message>
        <source>Percentage of stake to send</source>
        <translation>Der Anteil der Belohnung, der gesendet wird</translation>
    </message>
    <message>
        <source>Percentage:</source>
        <translation>Prozent:</translation>
    </message>
    <message>
        <source>Enter whole numbers 1 - 100</source>
        <translation>Geben Sie ganze Zahlen von 1 bis 100 ein</translation>
    </message>
    <message>
        <source>Enter % to Give (1-100)</source>
        <translation>Anteil in % (1–100)</translation>
    </message>
    <message>
        <source>Address to send portion of stake to</source>
        <translation>Die Adresse, die diesen Anteil bekommt</translation>
    </message>
    <message>
        <source>Address:</source>
        <translation>Adresse:</translation>
    </message>
    <message>
        <source>Enter Address to Send to</source>
        <translation>Adresse des Empfängers</translation>
    </message>
    <message>
        <source>Choose an address from the address book</source>
        <translation>Eine Adresse aus dem Adressbuch wählen</translation>
    </message>
    <message>
        <source>Label:</source>
        <translation>Bezeichnung:</translation>
    </message>
    <message>
        <source>Enter a label for this address to add it to your address book</source>
        <translation>Geben Sie der Adresse eine Bezeichnung, dann kommt sie ins Adressbuch</translation>
    </message>
    <message>
        <source>View MultiSend Vector</source>
        <translation>Die Liste von MultiSend zeigen</translation>
    </message>
    <message>
        <source>View MultiSend</source>
        <translation>MultiSend anzeigen</translation>
    </message>
    <message>
        <source>Add to MultiSend Vector</source>
        <translation>In die Liste von MultiSend aufnehmen</translation>
    </message>
    <message>
        <source>Add</source>
        <translation>Hinzufügen</translation>
    </message>
    <message>
        <source>Delete Address From MultiSend Vector</source>
        <translation>Die Adresse aus der Liste von MultiSend löschen</translation>
    </message>
    <message>
        <source>Delete</source>
        <translation>Löschen</translation>
    </message>
    <message>
        <source>Activate MultiSend</source>
        <translation>MultiSend einschalten</translation>
    </message>
    <message>
        <source>Activate</source>
        <translation>Einschalten</translation>
    </message>
    <message>
        <source>Deactivate MultiSend</source>
        <translation>MultiSend ausschalten</translation>
    </message>
    <message>
        <source>Deactivate</source>
        <translation>Ausschalten</translation>
    </message>
    <message>
        <source>MultiSend Active for Stakes and Masternode Rewards</source>
        <translation>MultiSend ist an, für Staking und Masternodes</translation>
    </message>
    <message>
        <source>MultiSend Active for Stakes</source>
        <translation>MultiSend ist an, für Staking</translation>
    </message>
    <message>
        <source>MultiSend Active for Masternode Rewards</source>
        <translation>MultiSend ist an, für Masternodes</translation>
    </message>
    <message>
        <source>MultiSend Not Active</source>
        <translation>MultiSend ist aus</translation>
    </message>
    <message>
        <source>The entered address: %1 is invalid.
Please check the address and try again.</source>
        <translation>Die Adresse %1 ist ungültig.
Bitte prüfen Sie die Adresse, und versuchen Sie es noch einmal.</translation>
    </message>
    <message>
        <source>MultiSend Vector</source>
        <translation>Liste von MultiSend</translation>
    </message>
    <message>
        <source>Please Enter 1 - 100 for percent.</source>
        <translation>Bitte geben Sie 1 bis 100 Prozent ein.</translation>
    </message>
    <message>
        <source>The total amount of your MultiSend vector is over 100% of your stake reward</source>
        <translation>Zusammen wären das über 100 % Ihrer Belohnung</translation>
    </message>
    <message>
        <source>Failed to save the MultiSend vector to the database. Nothing has changed.</source>
        <translation>Die Liste von MultiSend konnte nicht gespeichert werden. Nichts hat sich geändert.</translation>
    </message>
    <message>
        <source>Removed %1</source>
        <translation>%1 ist gelöscht</translation>
    </message>
    <message>
        <source>Could not locate address</source>
        <translation>Die Adresse steht nicht in der Liste</translation>
    </message>
    <message>
        <source>Unable to activate MultiSend, check MultiSend vector</source>
        <translation>MultiSend kann nicht eingeschaltet werden: Die Liste ist leer</translation>
    </message>
    <message>
        <source>Need to select to send on stake and/or masternode rewards</source>
        <translation>Wählen Sie, welche Belohnungen verteilt werden</translation>
    </message>
    <message>
        <source>First Address Not Valid</source>
        <translation>Die erste Adresse ist ungültig</translation>
    </message>
    <message>
        <source>MultiSend activated</source>
        <translation>MultiSend ist eingeschaltet</translation>
    </message>
    <message>
        <source>MultiSend activated but writing settings to DB failed</source>
        <translation>MultiSend ist eingeschaltet, aber die Einstellung konnte nicht gespeichert werden</translation>
    </message>
    <message>
        <source>MultiSend deactivated</source>
        <translation>MultiSend ist ausgeschaltet</translation>
    </message>
    <message>
        <source>MultiSend deactivated but writing settings to DB failed</source>
        <translation>MultiSend ist ausgeschaltet, aber die Einstellung konnte nicht gespeichert werden</translation>
    </message>
</context>
<context>
    <name>MultisigDialog</name>
    <message>
        <source>Multisignature Address Interactions</source>
        <translation>Multisignatur-Adressen</translation>
    </message>
    <message>
        <source>Create MultiSignature &amp;Address</source>
        <translation>&amp;Adresse anlegen</translation>
    </message>
    <message>
        <source>How many people must sign to verify a transaction</source>
        <translation>Wie viele Personen eine Transaktion signieren müssen</translation>
    </message>
    <message>
        <source>Enter the minimum number of signatures required to sign transactions</source>
        <translation>So viele Signaturen braucht eine Transaktion mindestens</translation>
    </message>
    <message>
        <source>Address Label:</source>
        <translation>Bezeichnung:</translation>
    </message>
    <message>
        <source>Add another address that could sign to verify a transaction from the multisig address.</source>
        <translation>Eine weitere Adresse hinzufügen, die Transaktionen der Multisignatur-Adresse signieren kann.</translation>
    </message>
    <message>
        <source>Add Address / &amp;Key</source>
        <translation>Adresse / &amp;Schlüssel hinzufügen</translation>
    </message>
    <message>
        <source>Local addresses or public keys that can sign:</source>
        <translation>Eigene Adressen oder öffentliche Schlüssel, die signieren können:</translation>
    </message>
    <message>
        <source>Create a new multisig address</source>
        <translation>Die neue Multisignatur-Adresse anlegen</translation>
    </message>
    <message>
        <source>C&amp;reate</source>
        <translation>An&amp;legen</translation>
    </message>
    <message>
        <source>Status:</source>
        <translation>Status:</translation>
    </message>
    <message>
        <source>Use below to quickly import an address by its redeem. Don&apos;t forget to add a label before clicking import!
Keep in mind, the wallet will rescan the blockchain to find transactions containing the new address.
Please be patient after clicking import.</source>
        <translation>Hier nehmen Sie eine Adresse auf, deren Skript Sie bekommen haben. Geben Sie ihr vorher oben eine Bezeichnung!
Die Wallet durchsucht dann die Blockchain nach Transaktionen der neuen Adresse.
Bitte haben Sie danach etwas Geduld.</translation>
    </message>
    <message>
        <source>&amp;Import Redeem</source>
        <translation>Skript &amp;importieren</translation>
    </message>
    <message>
        <source>&amp;Create MultiSignature Tx</source>
        <translation>&amp;Zahlung anlegen</translation>
    </message>
    <message>
        <source>Inputs:</source>
        <translation>Eingänge:</translation>
    </message>
    <message>
        <source>Coin Control</source>
        <translation>Münzen auswählen</translation>
    </message>
    <message>
        <source>Quantity Selected:</source>
        <translation>Ausgewählt:</translation>
    </message>
    <message>
        <source>Amount:</source>
        <translation>Betrag:</translation>
    </message>
    <message>
        <source>Add an input to fund the outputs</source>
        <translation>Einen Eingang hinzufügen, aus dem bezahlt wird</translation>
    </message>
    <message>
        <source>Add a Raw Input</source>
        <translation>Eingang eintippen</translation>
    </message>
    <message>
        <source>Address / Amount:</source>
        <translation>Adresse / Betrag:</translation>
    </message>
    <message>
        <source>Add destinations to send VRX to</source>
        <translation>Empfänger hinzufügen, die VRX bekommen</translation>
    </message>
    <message>
        <source>Add &amp;Destination</source>
        <translation>&amp;Empfänger hinzufügen</translation>
    </message>
    <message>
        <source>Create a transaction object using the given inputs to the given outputs</source>
        <translation>Eine Transaktion von diesen Eingängen an diese Empfänger anlegen</translation>
    </message>
    <message>
        <source>Cr&amp;eate</source>
        <translation>An&amp;legen</translation>
    </message>
    <message>
        <source>&amp;Sign MultiSignature Tx</source>
        <translation>Zahlung si&amp;gnieren</translation>
    </message>
    <message>
        <source>Transaction Hex:</source>
        <translation>Transaktion (hex):</translation>
    </message>
    <message>
        <source>Sign the transaction from this wallet or from provided private keys</source>
        <translation>Die Transaktion mit dieser Wallet oder mit den privaten Schlüsseln unten signieren</translation>
    </message>
    <message>
        <source>S&amp;ign</source>
        <translation>S&amp;ignieren</translation>
    </message>
    <message>
        <source>&lt;html&gt;&lt;head/&gt;&lt;body&gt;&lt;p&gt;DISABLED until transaction has been signed enough times.&lt;/p&gt;&lt;/body&gt;&lt;/html&gt;</source>
        <translation>&lt;html&gt;&lt;head/&gt;&lt;body&gt;&lt;p&gt;GESPERRT, bis genug Signaturen da sind.&lt;/p&gt;&lt;/body&gt;&lt;/html&gt;</translation>
    </message>
    <message>
        <source>Co&amp;mmit</source>
        <translation>Ab&amp;senden</translation>
    </message>
    <message>
        <source>Add private keys to sign the transaction with</source>
        <translation>Private Schlüssel hinzufügen, mit denen die Transaktion signiert wird</translation>
    </message>
    <message>
        <source>Add Private &amp;Key</source>
        <translation>Privaten Schlüssel &amp;hinzufügen</translation>
    </message>
    <message>
        <source>Sign with only private keys (Not Recommened)</source>
        <translation>Nur mit privaten Schlüsseln signieren (nicht empfohlen)</translation>
    </message>
    <message>
        <source>Address / Key %1:</source>
        <translation>Adresse / Schlüssel %1:</translation>
    </message>
    <message>
        <source>%1. Tx Hash: </source>
        <translation>%1. Transaktions-ID: </translation>
    </message>
    <message>
        <source>%1. Address: </source>
        <translation>%1. Adresse: </translation>
    </message>
    <message>
        <source>Key %1: </source>
        <translation>Schlüssel %1: </translation>
    </message>
    <message>
        <source>Maximum possible addresses reached. (15)</source>
        <translation>Mehr Adressen sind nicht möglich. (15)</translation>
    </message>
    <message>
        <source>Choose one of your addresses</source>
        <translation>Eine Ihrer Adressen wählen</translation>
    </message>
    <message>
        <source>Paste from the clipboard</source>
        <translation>Aus der Zwischenablage einfügen</translation>
    </message>
    <message>
        <source>Multisignature address %1 has been added to the wallet.%2
Send the redeem below for other owners to import:
%3</source>
        <translation>Die Multisignatur-Adresse %1 ist jetzt in der Wallet.%2
Senden Sie den anderen Besitzern dieses Skript zum Importieren:
%3</translation>
    </message>
    <message>
        <source>Vout Position: </source>
        <translation>Ausgang: </translation>
    </message>
    <message>
        <source>Amount: </source>
        <translation>Betrag: </translation>
    </message>
    <message>
        <source>Invalid Tx Hash.</source>
        <translation>Ungültige Transaktions-ID.</translation>
    </message>
    <message>
        <source>Transaction has successfully created with a fee of %1.
The transaction has been automatically imported to the sign tab.
Please continue on to sign the tx from this wallet, to access the hex to send to other owners.</source>
        <translation>Die Transaktion ist angelegt. Die Gebühr beträgt %1.
Sie steht schon auf der Seite zum Signieren.
Signieren Sie sie dort mit dieser Wallet, dann bekommen Sie den Text für die anderen Besitzer.</translation>
    </message>
    <message>
        <source>Maximum (15)</source>
        <translation>Höchstens 15</translation>
    </message>
    <message>
        <source>This transaction is ready to commit. 
The commit button in now enabled.</source>
        <translation>Diese Transaktion ist vollständig signiert.
Sie können sie jetzt absenden.</translation>
    </message>
    <message>
        <source>Complete: true!
The commit button has now been enabled for you to finalize the transaction.
Once the commit button is clicked, the transaction will be published and coins transferred to their destinations.
WARNING: THE ACTIONS OF THE COMMIT BUTTON ARE FINAL AND CANNOT BE REVERSED.
Tx Id:
%1
Tx Hex:
%2</source>
        <translation>Vollständig: ja!
Sie können die Transaktion jetzt absenden.
Damit wird sie veröffentlicht, und die Münzen gehen an ihre Empfänger.
WARNUNG: DAS ABSENDEN IST ENDGÜLTIG UND KANN NICHT RÜCKGÄNGIG GEMACHT WERDEN.
Transaktions-ID:
%1
Transaktion (hex):
%2</translation>
    </message>
    <message>
        <source>Complete: false.
You may now send the hex below to another owner to sign.
Keep in mind the transaction must be passed from one owner to the next for signing.
Ensure all owners have imported the redeem before trying to sign. (besides creator)
Tx Hex: %1</source>
        <translation>Vollständig: nein.
Senden Sie den Text unten einem anderen Besitzer, damit er signiert.
Die Transaktion muss von einem Besitzer zum nächsten gehen.
Alle müssen vorher das Skript importiert haben (außer dem, der die Adresse angelegt hat).
Transaktion (hex): %1</translation>
    </message>
    <message>
        <source>Transaction has been successfully published with transaction ID:
 %1</source>
        <translation>Die Transaktion ist veröffentlicht. Ihre Transaktions-ID ist:
 %1</translation>
    </message>
    <message>
        <source>Import box empty!</source>
        <translation>Das Feld zum Importieren ist leer!</translation>
    </message>
    <message>
        <source>This is not a whole redeem text. Please copy it again.</source>
        <translation>Das ist nicht das ganze Skript. Bitte kopieren Sie es noch einmal.</translation>
    </message>
    <message>
        <source>The wallet already contains this script</source>
        <translation>Die Wallet kann dieses Skript schon allein signieren</translation>
    </message>
    <message>
        <source>Failure: address invalid or already exists</source>
        <translation>Fehler: Die Adresse ist ungültig oder schon vorhanden</translation>
    </message>
    <message>
        <source>Failure: unable to add address as watch only</source>
        <translation>Fehler: Die Adresse kann nicht beobachtet werden</translation>
    </message>
    <message>
        <source>The wallet cannot be written.</source>
        <translation>Die Wallet kann nicht gespeichert werden.</translation>
    </message>
    <message>
        <source>The address is in the wallet, but some of its transactions may be missing. The next start looks for them again.</source>
        <translation>Die Adresse ist in der Wallet, aber einige ihrer Transaktionen können fehlen. Der nächste Start sucht sie noch einmal.</translation>
    </message>
    <message>
        <source>Coins unavailable (unconfirmed/spent)</source>
        <translation>Die Münzen sind nicht verfügbar (unbestätigt oder ausgegeben)</translation>
    </message>
    <message>
        <source>Not enough VRX provided as input to complete transaction (including fee).</source>
        <translation>Die Eingänge reichen nicht für die Transaktion und ihre Gebühr.</translation>
    </message>
    <message>
        <source>Could not find address for destination.</source>
        <translation>Ein Eingang hat keine Adresse.</translation>
    </message>
    <message>
        <source>Some of the coins do not belong to a shared address.</source>
        <translation>Einige der Münzen gehören zu keiner gemeinsamen Adresse.</translation>
    </message>
    <message>
        <source>could not redeem</source>
        <translation>Die Wallet kennt das Skript der Adresse nicht</translation>
    </message>
    <message>
        <source>Could not extract destinations from redeem script.</source>
        <translation>Im Skript der Adresse stehen keine Besitzer.</translation>
    </message>
    <message>
        <source>txin could not be found</source>
        <translation>Ein Eingang wurde nicht gefunden</translation>
    </message>
    <message>
        <source>txin is unconfirmed</source>
        <translation>Ein Eingang ist noch nicht bestätigt</translation>
    </message>
    <message>
        <source>Invalid private key</source>
        <translation>Ungültiger privater Schlüssel</translation>
    </message>
    <message>
        <source>Private key outside allowed range</source>
        <translation>Der private Schlüssel liegt außerhalb des erlaubten Bereichs</translation>
    </message>
    <message>
        <source>a script without an address</source>
        <translation>ein Skript ohne Adresse</translation>
    </message>
    <message>
        <source>From %1: %2</source>
        <translation>Von %1: %2</translation>
    </message>
    <message>
        <source>Back to %1: %2</source>
        <translation>Zurück an %1: %2</translation>
    </message>
    <message>
        <source>To %1: %2</source>
        <translation>An %1: %2</translation>
    </message>
    <message>
        <source>Fee: %1</source>
        <translation>Gebühr: %1</translation>
    </message>
    <message>
        <source>Address mismatch! Inputs must originate from the same multisignature address.</source>
        <translation>Verschiedene Adressen! Alle Eingänge müssen von derselben Multisignatur-Adresse kommen.</translation>
    </message>
    <message>
        <source>Not enough VRX provided to cover fee</source>
        <translation>Die Eingänge reichen nicht für die Gebühr</translation>
    </message>
    <message>
        <source>Failed to decode transaction hex!</source>
        <translation>Die Transaktion ist unlesbar!</translation>
    </message>
    <message>
        <source>No node would accept this transaction.</source>
        <translation>Kein Knoten würde diese Transaktion annehmen.</translation>
    </message>
    <message>
        <source>There is no key here that could sign this transaction.</source>
        <translation>Hier ist kein Schlüssel, der diese Transaktion signieren könnte.</translation>
    </message>
    <message>
        <source>Error: Your wallet is locked. Please enter the wallet passphrase first.</source>
        <translation>Fehler: Ihre Wallet ist gesperrt. Bitte geben Sie erst die Passphrase ein.</translation>
    </message>
    <message>
        <source>The other owners can spend its money without you.</source>
        <translation>Die anderen Besitzer können das Geld dort ohne Sie ausgeben.</translation>
    </message>
    <message>
        <source>Transaction too large</source>
        <translation>Die Transaktion ist zu groß</translation>
    </message>
</context>
<context>
    <name>OpenURIDialog</name>
    <message>
        <source>Open URI</source>
        <translation>Link öffnen</translation>
    </message>
    <message>
        <source>Open payment request from URI or file</source>
        <translation>Eine Zahlungsaufforderung aus einem Link oder einer Datei öffnen</translation>
    </message>
    <message>
        <source>URI:</source>
        <translation>Link:</translation>
    </message>
    <message>
        <source>Select payment request file</source>
        <translation>Die Datei einer Zahlungsaufforderung wählen</translation>
    </message>
    <message>
        <source>Select payment request file to open</source>
        <translation>Zahlungsaufforderung öffnen</translation>
    </message>
</context>
<context>
    <name>OptionsDialog</name>
    <message>
        <source>Options</source>
        <translation>Optionen</translation>
    </message>
    <message>
        <source>&amp;Main</source>
        <translation>&amp;Allgemein</translation>
    </message>
    <message>
        <source>Automatically start Varnex after logging in to the system.</source>
        <translation>Varnex nach der Anmeldung am System von selbst starten.</translation>
    </message>
    <message>
        <source>&amp;Start Varnex on system login</source>
        <translation>Varnex beim Anmelden &amp;starten</translation>
    </message>
    <message>
        <source>Size of da&amp;tabase cache</source>
        <translation>Größe des &amp;Datenbank-Caches</translation>
    </message>
    <message>
        <source>MB</source>
        <translation>MB</translation>
    </message>
    <message>
        <source>Number of script &amp;verification threads</source>
        <translation>Anzahl der Threads zur Skript&amp;prüfung</translation>
    </message>
    <message>
        <source>(0 = auto, &lt;0 = leave that many cores free)</source>
        <translation>(0 = automatisch, &lt;0 = so viele Kerne frei lassen)</translation>
    </message>
    <message>
        <source>W&amp;allet</source>
        <translation>&amp;Wallet</translation>
    </message>
    <message>
        <source>Stake split &amp;threshold:</source>
        <translation>&amp;Schwelle, ab der Stakes geteilt werden:</translation>
    </message>
    <message>
        <source>Expert</source>
        <translation>Für Experten</translation>
    </message>
    <message>
        <source>Whether to show coin control features or not.</source>
        <translation>Ob die Münzkontrolle gezeigt wird.</translation>
    </message>
    <message>
        <source>Enable coin contro&amp;l features</source>
        <translation>Münz&amp;kontrolle einschalten</translation>
    </message>
    <message>
        <source>Show additional tab listing all your masternodes in first sub-tab&lt;br/&gt;and all masternodes on the network in second sub-tab.</source>
        <translation>Einen weiteren Reiter zeigen, der zuerst Ihre eigenen Masternodes&lt;br/&gt;und dann alle Masternodes des Netzwerks auflistet.</translation>
    </message>
    <message>
        <source>Show Masternodes Ta&amp;b</source>
        <translation>Reiter „&amp;Masternodes“ zeigen</translation>
    </message>
    <message>
        <source>If you disable the spending of unconfirmed change, the change from a transaction&lt;br/&gt;cannot be used until that transaction has at least one confirmation.&lt;br/&gt;This also affects how your balance is computed.</source>
        <translation>Ohne diese Option kann das Wechselgeld einer Transaktion erst ausgegeben werden,&lt;br/&gt;wenn sie mindestens eine Bestätigung hat.&lt;br/&gt;Das ändert auch, wie Ihr Guthaben berechnet wird.</translation>
    </message>
    <message>
        <source>&amp;Spend unconfirmed change</source>
        <translation>&amp;Unbestätigtes Wechselgeld ausgeben</translation>
    </message>
    <message>
        <source>&amp;Network</source>
        <translation>&amp;Netzwerk</translation>
    </message>
    <message>
        <source>Automatically open the Varnex client port on the router. This only works when your router supports UPnP and it is enabled.</source>
        <translation>Den Port von Varnex im Router von selbst öffnen. Das geht nur, wenn Ihr Router UPnP beherrscht und es eingeschaltet ist.</translation>
    </message>
    <message>
        <source>Map port using &amp;UPnP</source>
        <translation>Port mit &amp;UPnP weiterleiten</translation>
    </message>
    <message>
        <source>Accept connections from outside</source>
        <translation>Verbindungen von außen annehmen</translation>
    </message>
    <message>
        <source>Allow incomin&amp;g connections</source>
        <translation>&amp;Eingehende Verbindungen erlauben</translation>
    </message>
    <message>
        <source>Connect to the Varnex network through a SOCKS5 proxy.</source>
        <translation>Über einen SOCKS5-Proxy mit dem Varnex-Netzwerk verbinden.</translation>
    </message>
    <message>
        <source>Connect through SOCKS5 pro&amp;xy (default proxy):</source>
        <translation>Über einen SOCKS5-Pro&amp;xy verbinden (Standard-Proxy):</translation>
    </message>
    <message>
        <source>Proxy &amp;IP:</source>
        <translation>Proxy-&amp;IP:</translation>
    </message>
    <message>
        <source>IP address of the proxy (e.g. IPv4: 127.0.0.1 / IPv6: ::1)</source>
        <translation>IP-Adresse des Proxys (z. B. IPv4: 127.0.0.1 / IPv6: ::1)</translation>
    </message>
    <message>
        <source>&amp;Port:</source>
        <translation>&amp;Port:</translation>
    </message>
    <message>
        <source>Port of the proxy (e.g. 9050)</source>
        <translation>Port des Proxys (z. B. 9050)</translation>
    </message>
    <message>
        <source>Incoming connections do not go through the proxy. Others may see your IP address.</source>
        <translation>Eingehende Verbindungen laufen nicht über den Proxy. Andere können Ihre IP-Adresse sehen.</translation>
    </message>
    <message>
        <source>&amp;Window</source>
        <translation>&amp;Fenster</translation>
    </message>
    <message>
        <source>Show only a tray icon after minimizing the window.</source>
        <translation>Nach dem Minimieren nur ein Symbol im Infobereich zeigen.</translation>
    </message>
    <message>
        <source>Minimize to the &amp;tray instead of the taskbar</source>
        <translation>In den Infobereich statt in die &amp;Taskleiste minimieren</translation>
    </message>
    <message>
        <source>Minimize instead of exit the application when the window is closed. When this option is enabled, the application will be closed only after selecting Quit in the menu.</source>
        <translation>Das Programm minimieren statt beenden, wenn das Fenster geschlossen wird. Es endet dann nur noch über „Beenden“ im Menü.</translation>
    </message>
    <message>
        <source>M&amp;inimize on close</source>
        <translation>Beim Schließen m&amp;inimieren</translation>
    </message>
    <message>
        <source>&amp;Display</source>
        <translation>An&amp;zeige</translation>
    </message>
    <message>
        <source>User Interface &amp;language:</source>
        <translation>&amp;Sprache der Oberfläche:</translation>
    </message>
    <message>
        <source>The user interface language can be set here. This setting will take effect after restarting Varnex.</source>
        <translation>Hier wird die Sprache der Oberfläche gewählt. Sie gilt nach einem Neustart von Varnex.</translation>
    </message>
    <message>
        <source>&amp;Unit to show amounts in:</source>
        <translation>&amp;Einheit für Beträge:</translation>
    </message>
    <message>
        <source>Choose the default subdivision unit to show in the interface and when sending coins.</source>
        <translation>Die Einheit, in der Beträge gezeigt und beim Überweisen eingegeben werden.</translation>
    </message>
    <message>
        <source>Decimal digi&amp;ts</source>
        <translation>Nachkommaste&amp;llen</translation>
    </message>
    <message>
        <source>Hide empty balances</source>
        <translation>Leere Guthaben ausblenden</translation>
    </message>
    <message>
        <source>&amp;Hide empty balances</source>
        <translation>Leere &amp;Guthaben ausblenden</translation>
    </message>
    <message>
        <source>Third party URLs (e.g. a block explorer) that appear in the transactions tab as context menu items. %s in the URL is replaced by transaction hash. Multiple URLs are separated by vertical bar |.</source>
        <translation>URLs Dritter (z. B. eines Block-Explorers), die im Kontextmenü der Transaktionen erscheinen. %s in der URL wird durch die Kennung der Transaktion ersetzt. Mehrere URLs werden durch einen senkrechten Strich | getrennt.</translation>
    </message>
    <message>
        <source>Third &amp;party transaction URLs</source>
        <translation>&amp;Transaktions-URLs Dritter</translation>
    </message>
    <message>
        <source>Active command-line options that override above options:</source>
        <translation>Befehlszeilenoptionen, die statt der obigen gelten:</translation>
    </message>
    <message>
        <source>Reset all client options to default.</source>
        <translation>Alle Optionen auf ihre Standardwerte zurücksetzen.</translation>
    </message>
    <message>
        <source>&amp;Reset Options</source>
        <translation>Zu&amp;rücksetzen</translation>
    </message>
    <message>
        <source>&amp;OK</source>
        <translation>&amp;OK</translation>
    </message>
    <message>
        <source>&amp;Cancel</source>
        <translation>A&amp;bbrechen</translation>
    </message>
    <message>
        <source>default</source>
        <translation>Standard</translation>
    </message>
    <message>
        <source>none</source>
        <translation>keine</translation>
    </message>
    <message>
        <source>Client restart required to activate changes.</source>
        <translation>Die Änderungen gelten erst nach einem Neustart.</translation>
    </message>
    <message>
        <source>The supplied proxy address is invalid.</source>
        <translation>Die Adresse des Proxys ist ungültig.</translation>
    </message>
    <message>
        <source>The supplied proxy port is invalid.</source>
        <translation>Der Port des Proxys ist ungültig.</translation>
    </message>
    <message>
        <source>The supplied proxy settings are invalid.</source>
        <translation>Dieser Proxy kann nicht verwendet werden.</translation>
    </message>
    <message>
        <source>This change would require a client restart.</source>
        <translation>Diese Änderung gilt erst nach einem Neustart.</translation>
    </message>
    <message>
        <source>Client will be shutdown, do you want to proceed?</source>
        <translation>Das Programm wird beendet. Fortfahren?</translation>
    </message>
    <message>
        <source>Confirm options reset</source>
        <translation>Optionen zurücksetzen?</translation>
    </message>
    <message>
        <source>The start at login could not be changed.</source>
        <translation>Der Start beim Anmelden konnte nicht geändert werden.</translation>
    </message>
</context>
<context>
    <name>OverviewPage</name>
    <message>
        <source>OVERVIEW</source>
        <translation>ÜBERSICHT</translation>
    </message>
    <message>
        <source>Balance</source>
        <translation>Guthaben</translation>
    </message>
    <message>
        <source>The displayed information may be out of date. Your wallet automatically synchronizes with the Varnex network after a connection is established, but this process has not completed yet.</source>
        <translation>Die Angaben sind vielleicht veraltet. Die Wallet gleicht sich von selbst mit dem Varnex-Netzwerk ab, sobald sie verbunden ist, ist damit aber noch nicht fertig.</translation>
    </message>
    <message>
        <source>(out of sync)</source>
        <translation>(nicht aktuell)</translation>
    </message>
    <message>
        <source>Spendable:</source>
        <translation>Ausgebbar:</translation>
    </message>
    <message>
        <source>Watch-only:</source>
        <translation>Nur beobachtet:</translation>
    </message>
    <message>
        <source>Available</source>
        <translation>Verfügbar</translation>
    </message>
    <message>
        <source>Your current spendable balance</source>
        <translation>Was Sie jetzt ausgeben können</translation>
    </message>
    <message>
        <source>Your current balance in watch-only addresses</source>
        <translation>Guthaben auf beobachteten Adressen</translation>
    </message>
    <message>
        <source>Pending</source>
        <translation>Ausstehend</translation>
    </message>
    <message>
        <source>Total of transactions that have yet to be confirmed, and do not yet count toward the spendable balance</source>
        <translation>Summe der Transaktionen, die noch nicht bestätigt sind und noch nicht ausgegeben werden können</translation>
    </message>
    <message>
        <source>Unconfirmed transactions to watch-only addresses</source>
        <translation>Unbestätigte Transaktionen an beobachtete Adressen</translation>
    </message>
    <message>
        <source>Immature</source>
        <translation>Unreif</translation>
    </message>
    <message>
        <source>Staked or masternode rewards that has not yet matured</source>
        <translation>Belohnungen, die noch nicht ausgegeben werden können</translation>
    </message>
    <message>
        <source>Staked or masternode rewards in watch-only addresses that has not yet matured</source>
        <translation>Belohnungen auf beobachteten Adressen, die noch nicht ausgegeben werden können</translation>
    </message>
    <message>
        <source>Locked VRX or Masternode collaterals.</source>
        <translation>Gesperrte VRX oder Sicherheiten von Masternodes.</translation>
    </message>
    <message>
        <source>Locked:</source>
        <translation>Gesperrt:</translation>
    </message>
    <message>
        <source>Current locked balance in watch-only addresses</source>
        <translation>Gesperrtes Guthaben auf beobachteten Adressen</translation>
    </message>
    <message>
        <source>Total</source>
        <translation>Gesamt</translation>
    </message>
    <message>
        <source>Your current total balance</source>
        <translation>Ihr ganzes Guthaben</translation>
    </message>
    <message>
        <source>Current total balance in watch-only addresses</source>
        <translation>Ganzes Guthaben auf beobachteten Adressen</translation>
    </message>
    <message>
        <source>Recent transactions</source>
        <translation>Letzte Transaktionen</translation>
    </message>
</context>
<context>
    <name>PaymentServer</name>
    <message>
        <source>Payment request rejected</source>
        <translation>Zahlungsaufforderung abgelehnt</translation>
    </message>
    <message>
        <source>Payment request error</source>
        <translation>Fehler bei einer Zahlungsaufforderung</translation>
    </message>
    <message>
        <source>Unverified payment requests to custom payment scripts are unsupported.</source>
        <translation>Ungeprüfte Zahlungsaufforderungen an eigene Zahlungsskripte werden nicht unterstützt.</translation>
    </message>
    <message>
        <source>The requested payment amount is more than there is.</source>
        <translation>Der verlangte Betrag ist höher als alles Geld, das es gibt.</translation>
    </message>
    <message>
        <source>Requested payment amount of %1 is too small (considered dust).</source>
        <translation>Der verlangte Betrag von %1 ist zu klein: Er gilt als Staub.</translation>
    </message>
    <message>
        <source>Payment request is not initialized.</source>
        <translation>Die Zahlungsaufforderung ist unvollständig.</translation>
    </message>
    <message>
        <source>Payment request network doesn&apos;t match client network.</source>
        <translation>Die Zahlungsaufforderung gehört zu einem anderen Netz als dieses Programm.</translation>
    </message>
    <message>
        <source>Payment request has expired.</source>
        <translation>Die Zahlungsaufforderung ist abgelaufen.</translation>
    </message>
    <message>
        <source>Cannot start varnex: click-to-pay handler</source>
        <translation>varnex:-Links können nicht angenommen werden</translation>
    </message>
    <message>
        <source>URI handling</source>
        <translation>Öffnen eines Links</translation>
    </message>
    <message>
        <source>URI cannot be parsed! This can be caused by an invalid VRX address or malformed URI parameters.</source>
        <translation>Der Link kann nicht gelesen werden! Vielleicht ist die VRX-Adresse ungültig oder ein Parameter falsch geschrieben.</translation>
    </message>
    <message>
        <source>Invalid payment address %1</source>
        <translation>Ungültige Zahlungsadresse %1</translation>
    </message>
    <message>
        <source>Payment request fetch URL is invalid: %1</source>
        <translation>Die URL der Zahlungsaufforderung ist ungültig: %1</translation>
    </message>
    <message>
        <source>Payment request file handling</source>
        <translation>Öffnen einer Zahlungsaufforderung</translation>
    </message>
    <message>
        <source>Payment request file cannot be read! This can be caused by an invalid payment request file.</source>
        <translation>Die Datei der Zahlungsaufforderung kann nicht gelesen werden! Vielleicht ist sie ungültig.</translation>
    </message>
    <message>
        <source>Payment acknowledged</source>
        <translation>Zahlung bestätigt</translation>
    </message>
    <message>
        <source>Refund from %1</source>
        <translation>Erstattung von %1</translation>
    </message>
    <message>
        <source>Payment request %1 is too large (%2 bytes, allowed %3 bytes).</source>
        <translation>Die Zahlungsaufforderung %1 ist zu groß (%2 Byte, erlaubt sind %3 Byte).</translation>
    </message>
    <message>
        <source>Payment request DoS protection</source>
        <translation>Schutz vor zu großen Zahlungsaufforderungen</translation>
    </message>
    <message>
        <source>Error communicating with %1: %2</source>
        <translation>Fehler bei der Verbindung mit %1: %2</translation>
    </message>
    <message>
        <source>Network request error</source>
        <translation>Fehler bei einer Netzanfrage</translation>
    </message>
    <message>
        <source>Payment request cannot be parsed!</source>
        <translation>Die Zahlungsaufforderung kann nicht gelesen werden!</translation>
    </message>
    <message>
        <source>Bad response from server %1</source>
        <translation>Der Server %1 hat falsch geantwortet</translation>
    </message>
    <message>
        <source>Your payment was sent. Do not pay again, but ask the shop whether it has arrived.</source>
        <translation>Ihre Zahlung wurde gesendet. Bezahlen Sie nicht noch einmal, sondern fragen Sie den Händler, ob sie angekommen ist.</translation>
    </message>
    <message>
        <source>Connection timed out</source>
        <translation>Zeitüberschreitung der Verbindung</translation>
    </message>
</context>
<context>
    <name>PeerTableModel</name>
    <message>
        <source>Address/Hostname</source>
        <translation>Adresse/Rechner</translation>
    </message>
    <message>
        <source>Version</source>
        <translation>Version</translation>
    </message>
    <message>
        <source>Ping Time</source>
        <translation>Antwortzeit</translation>
    </message>
</context>
<context>
    <name>QObject</name>
    <message>
        <source>Enter a VRX address (e.g. %1)</source>
        <translation>VRX-Adresse eingeben (z. B. %1)</translation>
    </message>
    <message>
        <source>%1 d</source>
        <translation>%1 T</translation>
    </message>
    <message>
        <source>%1 h</source>
        <translation>%1 h</translation>
    </message>
    <message>
        <source>%1 m</source>
        <translation>%1 min</translation>
    </message>
    <message>
        <source>%1 s</source>
        <translation>%1 s</translation>
    </message>
    <message>
        <source>NETWORK</source>
        <translation>NETZWERK</translation>
    </message>
    <message>
        <source>BLOOM</source>
        <translation>BLOOM</translation>
    </message>
    <message>
        <source>UNKNOWN</source>
        <translation>UNBEKANNT</translation>
    </message>
    <message>
        <source>None</source>
        <translation>Keine</translation>
    </message>
    <message>
        <source>N/A</source>
        <translation>k. A.</translation>
    </message>
    <message>
        <source>%1 ms</source>
        <translation>%1 ms</translation>
    </message>
    <message>
        <source>Amount</source>
        <translation>Betrag</translation>
    </message>
    <message>
        <source>Please wait...</source>
        <translation>Bitte warten …</translation>
    </message>
    <message>
        <source>Error: Specified data directory &quot;%1&quot; does not exist.</source>
        <translation>Fehler: Das Datenverzeichnis „%1“ gibt es nicht.</translation>
    </message>
    <message>
        <source>Error: Cannot parse configuration file: %1. Only use key=value syntax.</source>
        <translation>Fehler: Die Konfigurationsdatei kann nicht gelesen werden: %1. Erlaubt sind nur Zeilen wie Name=Wert.</translation>
    </message>
    <message>
        <source>Error: Invalid combination of -regtest and -testnet.</source>
        <translation>Fehler: -regtest und -testnet gehen nicht zusammen.</translation>
    </message>
    <message>
        <source>Error: Cannot write to data directory %1</source>
        <translation>Fehler: In das Datenverzeichnis %1 kann nicht geschrieben werden</translation>
    </message>
    <message>
        <source>Error reading masternode configuration file: %1</source>
        <translation>Fehler beim Lesen der Masternode-Konfiguration: %1</translation>
    </message>
    <message>
        <source>A fatal error occurred. Varnex can no longer continue safely and will quit.</source>
        <translation>Ein schwerer Fehler ist aufgetreten. Varnex kann nicht sicher weiterarbeiten und wird beendet.</translation>
    </message>
    <message>
        <source>Error</source>
        <translation>Fehler</translation>
    </message>
    <message>
        <source>Warning</source>
        <translation>Warnung</translation>
    </message>
    <message>
        <source>Information</source>
        <translation>Hinweis</translation>
    </message>
    <message>
        <source>Varnex Core</source>
        <translation>Varnex Core</translation>
    </message>
</context>
<context>
    <name>QRImageWidget</name>
    <message>
        <source>&amp;Save Image...</source>
        <translation>Bild &amp;speichern …</translation>
    </message>
    <message>
        <source>&amp;Copy Image</source>
        <translation>Bild &amp;kopieren</translation>
    </message>
    <message>
        <source>Save QR Code</source>
        <translation>QR-Code speichern</translation>
    </message>
    <message>
        <source>PNG Image (*.png)</source>
        <translation>PNG-Bild (*.png)</translation>
    </message>
    <message>
        <source>The image could not be saved to %1.</source>
        <translation>Das Bild konnte nicht in %1 gespeichert werden.</translation>
    </message>
</context>
<context>
    <name>RPCConsole</name>
    <message>
        <source>Tools window</source>
        <translation>Werkzeuge</translation>
    </message>
    <message>
        <source>&amp;Information</source>
        <translation>&amp;Informationen</translation>
    </message>
    <message>
        <source>General</source>
        <translation>Allgemein</translation>
    </message>
    <message>
        <source>Client name</source>
        <translation>Name des Programms</translation>
    </message>
    <message>
        <source>N/A</source>
        <translation>k. A.</translation>
    </message>
    <message>
        <source>Client version</source>
        <translation>Version des Programms</translation>
    </message>
    <message>
        <source>Using OpenSSL version</source>
        <translation>Version von OpenSSL</translation>
    </message>
    <message>
        <source>Using BerkeleyDB version</source>
        <translation>Version von BerkeleyDB</translation>
    </message>
    <message>
        <source>Build date</source>
        <translation>Erstellt am</translation>
    </message>
    <message>
        <source>Startup time</source>
        <translation>Gestartet am</translation>
    </message>
    <message>
        <source>Network</source>
        <translation>Netzwerk</translation>
    </message>
    <message>
        <source>Name</source>
        <translation>Name</translation>
    </message>
    <message>
        <source>Number of connections</source>
        <translation>Anzahl der Verbindungen</translation>
    </message>
    <message>
        <source>Number of Masternodes</source>
        <translation>Anzahl der Masternodes</translation>
    </message>
    <message>
        <source>Block chain</source>
        <translation>Blockchain</translation>
    </message>
    <message>
        <source>Current number of blocks</source>
        <translation>Anzahl der Blöcke</translation>
    </message>
    <message>
        <source>Last block time</source>
        <translation>Zeit des letzten Blocks</translation>
    </message>
    <message>
        <source>Debug log file</source>
        <translation>Logdatei</translation>
    </message>
    <message>
        <source>Open the Varnex debug log file from the current data directory. This can take a few seconds for large log files.</source>
        <translation>Öffnet die Logdatei von Varnex aus dem Datenverzeichnis. Bei großen Dateien kann das einige Sekunden dauern.</translation>
    </message>
    <message>
        <source>&amp;Open</source>
        <translation>Ö&amp;ffnen</translation>
    </message>
    <message>
        <source>&amp;Console</source>
        <translation>&amp;Konsole</translation>
    </message>
    <message>
        <source>Clear console</source>
        <translation>Konsole leeren</translation>
    </message>
    <message>
        <source>&amp;Network Traffic</source>
        <translation>&amp;Netzwerkverkehr</translation>
    </message>
    <message>
        <source>C&amp;lear</source>
        <translation>&amp;Leeren</translation>
    </message>
    <message>
        <source>Totals</source>
        <translation>Summen</translation>
    </message>
    <message>
        <source>Received</source>
        <translation>Empfangen</translation>
    </message>
    <message>
        <source>Sent</source>
        <translation>Gesendet</translation>
    </message>
    <message>
        <source>&amp;Peers</source>
        <translation>Kn&amp;oten</translation>
    </message>
    <message>
        <source>Select a peer to view detailed information.</source>
        <translation>Wählen Sie einen Knoten, um mehr über ihn zu erfahren.</translation>
    </message>
    <message>
        <source>Direction</source>
        <translation>Richtung</translation>
    </message>
    <message>
        <source>Protocol</source>
        <translation>Protokoll</translation>
    </message>
    <message>
        <source>Version</source>
        <translation>Version</translation>
    </message>
    <message>
        <source>Services</source>
        <translation>Dienste</translation>
    </message>
    <message>
        <source>Starting Height</source>
        <translation>Höhe zu Beginn</translation>
    </message>
    <message>
        <source>Sync Height</source>
        <translation>Gemeldete Höhe</translation>
    </message>
    <message>
        <source>Ban Score</source>
        <translation>Strafpunkte</translation>
    </message>
    <message>
        <source>Connection Time</source>
        <translation>Verbunden seit</translation>
    </message>
    <message>
        <source>Last Send</source>
        <translation>Zuletzt gesendet vor</translation>
    </message>
    <message>
        <source>Last Receive</source>
        <translation>Zuletzt empfangen vor</translation>
    </message>
    <message>
        <source>Bytes Sent</source>
        <translation>Gesendete Daten</translation>
    </message>
    <message>
        <source>Bytes Received</source>
        <translation>Empfangene Daten</translation>
    </message>
    <message>
        <source>Ping Time</source>
        <translation>Antwortzeit</translation>
    </message>
    <message>
        <source>&amp;Wallet Repair</source>
        <translation>&amp;Wallet reparieren</translation>
    </message>
    <message>
        <source>Wallet repair options.</source>
        <translation>Die Wallet reparieren.</translation>
    </message>
    <message>
        <source>The buttons below will restart the wallet with command-line options to repair the wallet, fix issues with corrupt blockhain files or missing/obsolete transactions.</source>
        <translation>Jede dieser Schaltflächen startet das Programm neu, mit einer Option, die die Wallet repariert, beschädigte Dateien der Blockchain ersetzt oder fehlende und veraltete Transaktionen berichtigt.</translation>
    </message>
    <message>
        <source>Wallet In Use:</source>
        <translation>Benutzte Wallet:</translation>
    </message>
    <message>
        <source>Salvage wallet</source>
        <translation>Wallet retten</translation>
    </message>
    <message>
        <source>Attempt to recover private keys from a corrupt wallet.dat.</source>
        <translation>Versucht, private Schlüssel aus einer beschädigten wallet.dat zu retten.</translation>
    </message>
    <message>
        <source>Rescan blockchain files</source>
        <translation>Blockchain durchsuchen</translation>
    </message>
    <message>
        <source>Rescan the block chain for missing wallet transactions.</source>
        <translation>Sucht in der Blockchain nach Transaktionen, die in der Wallet fehlen.</translation>
    </message>
    <message>
        <source>Recover transactions 1</source>
        <translation>Transaktionen neu lesen 1</translation>
    </message>
    <message>
        <source>Recover transactions from blockchain (keep meta-data, e.g. account owner).</source>
        <translation>Liest alle Transaktionen neu aus der Blockchain (Angaben dazu, wie das Konto, bleiben).</translation>
    </message>
    <message>
        <source>Recover transactions 2</source>
        <translation>Transaktionen neu lesen 2</translation>
    </message>
    <message>
        <source>Recover transactions from blockchain (drop meta-data).</source>
        <translation>Liest alle Transaktionen neu aus der Blockchain (Angaben dazu gehen verloren).</translation>
    </message>
    <message>
        <source>Upgrade wallet format</source>
        <translation>Format erneuern</translation>
    </message>
    <message>
        <source>Upgrade wallet to latest format on startup. (Note: this is NOT an update of the wallet itself!)</source>
        <translation>Bringt die Wallet beim Start auf das neueste Format. (Das Programm selbst wird dadurch NICHT erneuert!)</translation>
    </message>
    <message>
        <source>Rebuild index</source>
        <translation>Index neu aufbauen</translation>
    </message>
    <message>
        <source>Rebuild block chain index from current blk000??.dat files.</source>
        <translation>Baut den Index der Blockchain aus den Dateien blk000??.dat neu auf.</translation>
    </message>
    <message>
        <source>Delete local Blockchain Folders</source>
        <translation>Blockchain löschen</translation>
    </message>
    <message>
        <source>Deletes all local blockchain folders so the wallet synchronizes from scratch.</source>
        <translation>Löscht alle Verzeichnisse der Blockchain, sodass die Wallet sie ganz neu herunterlädt.</translation>
    </message>
    <message>
        <source>In:</source>
        <translation>Ein:</translation>
    </message>
    <message>
        <source>Out:</source>
        <translation>Aus:</translation>
    </message>
    <message>
        <source>Welcome to the Varnex RPC console.</source>
        <translation>Willkommen in der RPC-Konsole von Varnex.</translation>
    </message>
    <message>
        <source>Use up and down arrows to navigate history, and &lt;b&gt;Ctrl-L&lt;/b&gt; to clear screen.</source>
        <translation>Die Pfeiltasten nach oben und unten holen frühere Befehle zurück, &lt;b&gt;Strg-L&lt;/b&gt; leert den Bildschirm.</translation>
    </message>
    <message>
        <source>Type &lt;b&gt;help&lt;/b&gt; for an overview of available commands.</source>
        <translation>Mit &lt;b&gt;help&lt;/b&gt; sehen Sie alle Befehle.</translation>
    </message>
    <message>
        <source>%1 B</source>
        <translation>%1 B</translation>
    </message>
    <message>
        <source>%1 KB</source>
        <translation>%1 KB</translation>
    </message>
    <message>
        <source>%1 MB</source>
        <translation>%1 MB</translation>
    </message>
    <message>
        <source>%1 GB</source>
        <translation>%1 GB</translation>
    </message>
    <message>
        <source>Confirm resync Blockchain</source>
        <translation>Blockchain neu herunterladen</translation>
    </message>
    <message>
        <source>This will delete your local blockchain folders and the wallet will synchronize the complete Blockchain from scratch.&lt;br /&gt;&lt;br /&gt;</source>
        <translation>Die Verzeichnisse der Blockchain werden gelöscht, und die Wallet lädt die ganze Blockchain neu herunter.&lt;br /&gt;&lt;br /&gt;</translation>
    </message>
    <message>
        <source>This needs quite some time and downloads a lot of data.&lt;br /&gt;&lt;br /&gt;</source>
        <translation>Das dauert lange und lädt viele Daten herunter.&lt;br /&gt;&lt;br /&gt;</translation>
    </message>
    <message>
        <source>Your transactions and funds will be visible again after the download has completed.&lt;br /&gt;&lt;br /&gt;</source>
        <translation>Ihre Transaktionen und Ihr Guthaben sehen Sie wieder, wenn alles heruntergeladen ist.&lt;br /&gt;&lt;br /&gt;</translation>
    </message>
    <message>
        <source>Do you want to continue?.&lt;br /&gt;</source>
        <translation>Möchten Sie fortfahren?&lt;br /&gt;</translation>
    </message>
    <message>
        <source>never</source>
        <translation>nie</translation>
    </message>
    <message>
        <source>via %1</source>
        <translation>über %1</translation>
    </message>
    <message>
        <source>Inbound</source>
        <translation>Eingehend</translation>
    </message>
    <message>
        <source>Outbound</source>
        <translation>Ausgehend</translation>
    </message>
    <message>
        <source>Fetching...</source>
        <translation>Wird abgefragt …</translation>
    </message>
    <message>
        <source>Unknown</source>
        <translation>Unbekannt</translation>
    </message>
</context>
<context>
    <name>ReceiveCoinsDialog</name>
    <message>
        <source>RECEIVE</source>
        <translation>EMPFANGEN</translation>
    </message>
    <message>
        <source>Use this form to request payments. All fields are &lt;b&gt;optional&lt;/b&gt;.</source>
        <translation>Hier fordern Sie Zahlungen an. Alle Felder sind &lt;b&gt;freiwillig&lt;/b&gt;.</translation>
    </message>
    <message>
        <source>An optional label to associate with the new receiving address.</source>
        <translation>Eine Bezeichnung für die neue Empfangsadresse, wenn Sie möchten.</translation>
    </message>
    <message>
        <source>&amp;Label:</source>
        <translation>Be&amp;zeichnung:</translation>
    </message>
    <message>
        <source>An optional amount to request. Leave this empty or zero to not request a specific amount.</source>
        <translation>Der gewünschte Betrag. Leer oder null heißt: kein bestimmter Betrag.</translation>
    </message>
    <message>
        <source>&amp;Amount:</source>
        <translation>Bet&amp;rag:</translation>
    </message>
    <message>
        <source>An optional message to attach to the payment request, which will be displayed when the request is opened. Note: The message will not be sent with the payment over the Varnex network.</source>
        <translation>Eine Nachricht, die beim Öffnen der Zahlungsaufforderung erscheint. Sie wird nicht mit der Zahlung über das Varnex-Netz gesendet.</translation>
    </message>
    <message>
        <source>&amp;Message:</source>
        <translation>&amp;Nachricht:</translation>
    </message>
    <message>
        <source>Reuse one of the previously used receiving addresses.&lt;br&gt;Reusing addresses has security and privacy issues.&lt;br&gt;Do not use this unless re-generating a payment request made before.</source>
        <translation>Eine schon benutzte Empfangsadresse noch einmal verwenden.&lt;br&gt;Das schadet der Sicherheit und der Privatsphäre.&lt;br&gt;Nur sinnvoll, um eine frühere Zahlungsaufforderung neu zu erstellen.</translation>
    </message>
    <message>
        <source>R&amp;euse an existing receiving address (not recommended)</source>
        <translation>Eine &amp;vorhandene Empfangsadresse verwenden (nicht empfohlen)</translation>
    </message>
    <message>
        <source>&amp;Request payment</source>
        <translation>Zahlung an&amp;fordern</translation>
    </message>
    <message>
        <source>Clear all fields of the form.</source>
        <translation>Alle Felder leeren.</translation>
    </message>
    <message>
        <source>Clear</source>
        <translation>Leeren</translation>
    </message>
    <message>
        <source>Requested payments history</source>
        <translation>Frühere Zahlungsaufforderungen</translation>
    </message>
    <message>
        <source>Show the selected request (does the same as double clicking an entry)</source>
        <translation>Die gewählte Zahlungsaufforderung zeigen (wie ein Doppelklick)</translation>
    </message>
    <message>
        <source>Show</source>
        <translation>Zeigen</translation>
    </message>
    <message>
        <source>Remove the selected entries from the list</source>
        <translation>Die gewählten Einträge aus der Liste entfernen</translation>
    </message>
    <message>
        <source>Remove</source>
        <translation>Entfernen</translation>
    </message>
    <message>
        <source>Copy label</source>
        <translation>Bezeichnung kopieren</translation>
    </message>
    <message>
        <source>Copy message</source>
        <translation>Nachricht kopieren</translation>
    </message>
    <message>
        <source>Copy amount</source>
        <translation>Betrag kopieren</translation>
    </message>
    <message>
        <source>Copy address</source>
        <translation>Adresse kopieren</translation>
    </message>
    <message>
        <source>New receiving address</source>
        <translation>Neue Empfangsadresse</translation>
    </message>
    <message>
        <source>Could not unlock wallet.</source>
        <translation>Die Wallet konnte nicht entsperrt werden.</translation>
    </message>
    <message>
        <source>New key generation failed.</source>
        <translation>Es konnte kein neuer Schlüssel erzeugt werden.</translation>
    </message>
</context>
<context>
    <name>ReceiveRequestDialog</name>
    <message>
        <source>QR Code</source>
        <translation>QR-Code</translation>
    </message>
    <message>
        <source>Copy &amp;URI</source>
        <translation>&amp;URI kopieren</translation>
    </message>
    <message>
        <source>Copy &amp;Address</source>
        <translation>&amp;Adresse kopieren</translation>
    </message>
    <message>
        <source>&amp;Save Image...</source>
        <translation>Bild &amp;speichern …</translation>
    </message>
    <message>
        <source>Request payment to %1</source>
        <translation>Zahlung an %1 anfordern</translation>
    </message>
    <message>
        <source>Resulting URI too long, try to reduce the text for label / message.</source>
        <translation>Die URI ist zu lang für einen QR-Code. Kürzen Sie Bezeichnung oder Nachricht.</translation>
    </message>
    <message>
        <source>Error encoding URI into QR Code.</source>
        <translation>Aus der URI konnte kein QR-Code erzeugt werden.</translation>
    </message>
    <message>
        <source>Payment information</source>
        <translation>Angaben zur Zahlung</translation>
    </message>
    <message>
        <source>URI</source>
        <translation>URI</translation>
    </message>
    <message>
        <source>Address</source>
        <translation>Adresse</translation>
    </message>
    <message>
        <source>Amount</source>
        <translation>Betrag</translation>
    </message>
    <message>
        <source>Label</source>
        <translation>Bezeichnung</translation>
    </message>
    <message>
        <source>Message</source>
        <translation>Nachricht</translation>
    </message>
</context>
<context>
    <name>RecentRequestsTableModel</name>
    <message>
        <source>(no label)</source>
        <translation>(keine Bezeichnung)</translation>
    </message>
    <message>
        <source>(no message)</source>
        <translation>(keine Nachricht)</translation>
    </message>
    <message>
        <source>(no amount)</source>
        <translation>(kein Betrag)</translation>
    </message>
    <message>
        <source>Date</source>
        <translation>Datum</translation>
    </message>
    <message>
        <source>Label</source>
        <translation>Bezeichnung</translation>
    </message>
    <message>
        <source>Address</source>
        <translation>Adresse</translation>
    </message>
    <message>
        <source>Message</source>
        <translation>Nachricht</translation>
    </message>
</context>
<context>
    <name>SendCoinsDialog</name>
    <message>
        <source>Send Coins</source>
        <translation>Überweisen</translation>
    </message>
    <message>
        <source>SEND</source>
        <translation>ÜBERWEISEN</translation>
    </message>
    <message>
        <source>Coin Control Features</source>
        <translation>Münzauswahl</translation>
    </message>
    <message>
        <source>Open Coin Control...</source>
        <translation>Münzen auswählen …</translation>
    </message>
    <message>
        <source>Coins automatically selected</source>
        <translation>Münzen werden von selbst ausgewählt</translation>
    </message>
    <message>
        <source>Insufficient funds!</source>
        <translation>Zu wenig Guthaben!</translation>
    </message>
    <message>
        <source>Quantity:</source>
        <translation>Anzahl:</translation>
    </message>
    <message>
        <source>Amount:</source>
        <translation>Betrag:</translation>
    </message>
    <message>
        <source>Fee:</source>
        <translation>Gebühr:</translation>
    </message>
    <message>
        <source>After Fee:</source>
        <translation>Nach Gebühr:</translation>
    </message>
    <message>
        <source>Bytes:</source>
        <translation>Bytes:</translation>
    </message>
    <message>
        <source>Priority:</source>
        <translation>Priorität:</translation>
    </message>
    <message>
        <source>medium</source>
        <translation>mittel</translation>
    </message>
    <message>
        <source>Dust:</source>
        <translation>Staub:</translation>
    </message>
    <message>
        <source>no</source>
        <translation>nein</translation>
    </message>
    <message>
        <source>Change:</source>
        <translation>Wechselgeld:</translation>
    </message>
    <message>
        <source>If this is activated, but the change address is empty or invalid, change will be sent to a newly generated address.</source>
        <translation>Ist dies angehakt, die Adresse aber leer oder ungültig, geht das Wechselgeld an eine neue Adresse.</translation>
    </message>
    <message>
        <source>Custom change address</source>
        <translation>Eigene Wechselgeldadresse</translation>
    </message>
    <message>
        <source>Split UTXO</source>
        <translation>Aufteilen</translation>
    </message>
    <message>
        <source># of outputs</source>
        <translation>Anzahl</translation>
    </message>
    <message>
        <source>UTXO Size:</source>
        <translation>Betrag je Teil:</translation>
    </message>
    <message>
        <source>QuickTX technology allows for near instant transactions - A flat fee of 0.01 VRX applies</source>
        <translation>Mit QuickTX kommen Zahlungen fast sofort an. Das kostet immer 0.01 VRX.</translation>
    </message>
    <message>
        <source>QuickTX</source>
        <translation>QuickTX</translation>
    </message>
    <message>
        <source>Confirmation time:</source>
        <translation>Dauer bis zur Bestätigung:</translation>
    </message>
    <message>
        <source>normal</source>
        <translation>normal</translation>
    </message>
    <message>
        <source>fast</source>
        <translation>schnell</translation>
    </message>
    <message>
        <source>(Smart fee not initialized yet. This usually takes a few blocks...)</source>
        <translation>(Noch ist keine Schätzung bekannt. Das dauert meist einige Blöcke …)</translation>
    </message>
    <message>
        <source>Transaction Fee:</source>
        <translation>Gebühr:</translation>
    </message>
    <message>
        <source>Choose...</source>
        <translation>Auswählen …</translation>
    </message>
    <message>
        <source>collapse fee-settings</source>
        <translation>Einstellungen der Gebühr zuklappen</translation>
    </message>
    <message>
        <source>Minimize</source>
        <translation>Zuklappen</translation>
    </message>
    <message>
        <source>Recommended</source>
        <translation>Empfohlen</translation>
    </message>
    <message>
        <source>Custom:</source>
        <translation>Eigene:</translation>
    </message>
    <message>
        <source>If the custom fee is set to 1000 uVRXs and the transaction is only 250 bytes, then &quot;per kilobyte&quot; only pays 250 uVRXs in fee,&lt;br /&gt;while &quot;at least&quot; pays 1000 uVRXs. For transactions bigger than a kilobyte both pay by kilobyte.</source>
        <translation>Beträgt die eigene Gebühr 1000 uVRX und hat die Transaktion nur 250 Bytes, dann kostet sie „je Kilobyte“ nur 250 uVRX,&lt;br /&gt;„insgesamt mindestens“ aber 1000 uVRX. Über einem Kilobyte zahlen beide je Kilobyte.</translation>
    </message>
    <message>
        <source>per kilobyte</source>
        <translation>je Kilobyte</translation>
    </message>
    <message>
        <source>If the custom fee is set to 1000 uVRXs and the transaction is only 250 bytes, then &quot;per kilobyte&quot; only pays 250 uVRXs in fee,&lt;br /&gt;while &quot;total at least&quot; pays 1000 uVRXs. For transactions bigger than a kilobyte both pay by kilobyte.</source>
        <translation>Beträgt die eigene Gebühr 1000 uVRX und hat die Transaktion nur 250 Bytes, dann kostet sie „je Kilobyte“ nur 250 uVRX,&lt;br /&gt;„insgesamt mindestens“ aber 1000 uVRX. Über einem Kilobyte zahlen beide je Kilobyte.</translation>
    </message>
    <message>
        <source>total at least</source>
        <translation>insgesamt mindestens</translation>
    </message>
    <message>
        <source>Paying only the minimum fee is just fine as long as there is less transaction volume than space in the blocks.&lt;br /&gt;But be aware that this can end up in a never confirming transaction once there is more demand for Varnex transactions than the network can process.</source>
        <translation>Nur die Mindestgebühr zu zahlen reicht, solange in den Blöcken mehr Platz ist, als die Transaktionen brauchen.&lt;br /&gt;Will das Netzwerk aber mehr Transaktionen, als es verarbeiten kann, wird Ihre vielleicht nie bestätigt.</translation>
    </message>
    <message>
        <source>(read the tooltip)</source>
        <translation>(Hinweis beachten)</translation>
    </message>
    <message>
        <source>Send as zero-fee transaction if possible</source>
        <translation>Wenn möglich ohne Gebühr überweisen</translation>
    </message>
    <message>
        <source>(confirmation may take longer)</source>
        <translation>(die Bestätigung kann länger dauern)</translation>
    </message>
    <message>
        <source>Confirm the send action</source>
        <translation>Die Überweisung bestätigen</translation>
    </message>
    <message>
        <source>S&amp;end</source>
        <translation>Überwei&amp;sen</translation>
    </message>
    <message>
        <source>Clear all fields of the form.</source>
        <translation>Alle Felder leeren.</translation>
    </message>
    <message>
        <source>&amp;Clear All</source>
        <translation>A&amp;lles leeren</translation>
    </message>
    <message>
        <source>Send to multiple recipients at once</source>
        <translation>An mehrere Empfänger zugleich überweisen</translation>
    </message>
    <message>
        <source>Add &amp;Recipient</source>
        <translation>Empfänger hinzu&amp;fügen</translation>
    </message>
    <message>
        <source>Balance:</source>
        <translation>Guthaben:</translation>
    </message>
    <message>
        <source>Warning: Invalid VRX address</source>
        <translation>Warnung: ungültige VRX-Adresse</translation>
    </message>
    <message>
        <source>Warning: Unknown change address</source>
        <translation>Warnung: fremde Adresse</translation>
    </message>
    <message>
        <source>(no label)</source>
        <translation>(keine Bezeichnung)</translation>
    </message>
    <message>
        <source>The split block tool does not work when sending to outside addresses. Try again.</source>
        <translation>Aufteilen lässt sich nur, was an eine eigene Adresse geht. Bitte versuchen Sie es noch einmal.</translation>
    </message>
    <message>
        <source>The split block tool does not work with multiple addresses. Try again.</source>
        <translation>Aufteilen geht nicht mit mehreren Adressen. Bitte versuchen Sie es noch einmal.</translation>
    </message>
    <message>
        <source>The number of outputs must be a whole number, and at least 1.</source>
        <translation>Die Anzahl der Teile muss eine ganze Zahl sein, und mindestens 1.</translation>
    </message>
    <message>
        <source>Each output would get only %1, which is too little to be sent. Please choose fewer outputs.</source>
        <translation>Jeder Teil wäre nur %1 groß. So wenig lässt sich nicht überweisen. Bitte wählen Sie weniger Teile.</translation>
    </message>
    <message>
        <source>using QuickTX</source>
        <translation>mit QuickTX</translation>
    </message>
    <message>
        <source>%1 to %2</source>
        <translation>%1 an %2</translation>
    </message>
    <message>
        <source>are added as transaction fee</source>
        <translation>kommen als Gebühr hinzu</translation>
    </message>
    <message>
        <source>Total Amount = &lt;b&gt;%1&lt;/b&gt;&lt;br /&gt;= %2</source>
        <translation>Gesamtbetrag = &lt;b&gt;%1&lt;/b&gt;&lt;br /&gt;= %2</translation>
    </message>
    <message>
        <source> split into %1 outputs using the UTXO splitter.</source>
        <translation> in %1 Teilen.</translation>
    </message>
    <message>
        <source>&lt;b&gt;(%1 of %2 entries displayed)&lt;/b&gt;</source>
        <translation>&lt;b&gt;(%1 von %2 Empfängern angezeigt)&lt;/b&gt;</translation>
    </message>
    <message>
        <source>Are you sure you want to send?</source>
        <translation>Möchten Sie wirklich überweisen?</translation>
    </message>
    <message>
        <source>Confirm send coins</source>
        <translation>Überweisung bestätigen</translation>
    </message>
    <message>
        <source>Error: The wallet was unlocked only to staking coins. Unlock canceled.</source>
        <translation>Fehler: Die Wallet ist nur für das Staking offen. Das Entsperren wurde abgebrochen.</translation>
    </message>
    <message>
        <source>The amount to pay must be larger than 0.</source>
        <translation>Der Betrag muss größer als 0 sein.</translation>
    </message>
    <message>
        <source>The recipient address is not valid, please recheck.</source>
        <translation>Die Adresse des Empfängers ist ungültig. Bitte prüfen Sie sie.</translation>
    </message>
    <message>
        <source>The amount exceeds your balance.</source>
        <translation>Der Betrag ist höher als Ihr Guthaben.</translation>
    </message>
    <message>
        <source>The total exceeds your balance when the %1 transaction fee is included.</source>
        <translation>Mit der Gebühr von %1 ist die Summe höher als Ihr Guthaben.</translation>
    </message>
    <message>
        <source>Duplicate address found, can only send to each address once per send operation.</source>
        <translation>Eine Adresse kommt doppelt vor. Jede kann nur einmal je Überweisung bezahlt werden.</translation>
    </message>
    <message>
        <source>Error: The wallet was unlocked only to staking coins.</source>
        <translation>Fehler: Die Wallet ist nur für das Staking offen.</translation>
    </message>
    <message>
        <source>A fee %1 times higher than %2 per kB is considered an insanely high fee.</source>
        <translation>Eine Gebühr, die %1-mal so hoch ist wie %2 je kB, gilt als irrsinnig hoch.</translation>
    </message>
    <message>
        <source>Transaction creation failed!</source>
        <translation>Die Transaktion konnte nicht erstellt werden!</translation>
    </message>
    <message>
        <source>Estimated to get 6 confirmations near instantly with &lt;b&gt;QuickTX&lt;/b&gt;!</source>
        <translation>Mit &lt;b&gt;QuickTX&lt;/b&gt; voraussichtlich fast sofort 6 Bestätigungen!</translation>
    </message>
    <message numerus="yes">
        <source>Estimated to begin confirmation within %n block(s).</source>
        <translation>
            <numerusform>Voraussichtlich innerhalb von %n Block bestätigt.</numerusform>
            <numerusform>Voraussichtlich innerhalb von %n Blöcken bestätigt.</numerusform>
        </translation>
    </message>
    <message>
        <source>Pay only the minimum fee of %1</source>
        <translation>Nur die Mindestgebühr von %1 zahlen</translation>
    </message>
    <message>
        <source>The transaction was rejected!</source>
        <translation>Die Transaktion wurde abgelehnt!</translation>
    </message>
</context>
<context>
    <name>SendCoinsEntry</name>
    <message>
        <source>This is a normal payment.</source>
        <translation>Dies ist eine gewöhnliche Zahlung.</translation>
    </message>
    <message>
        <source>Pa&amp;y To:</source>
        <translation>Empfän&amp;ger:</translation>
    </message>
    <message>
        <source>The VRX address to send the payment to</source>
        <translation>Die VRX-Adresse, an die gezahlt wird</translation>
    </message>
    <message>
        <source>Choose previously used address</source>
        <translation>Eine Adresse aus dem Adressbuch wählen</translation>
    </message>
    <message>
        <source>Alt+A</source>
        <translation>Alt+A</translation>
    </message>
    <message>
        <source>Paste address from clipboard</source>
        <translation>Adresse aus der Zwischenablage einfügen</translation>
    </message>
    <message>
        <source>Remove this entry</source>
        <translation>Diesen Eintrag entfernen</translation>
    </message>
    <message>
        <source>&amp;Label:</source>
        <translation>Be&amp;zeichnung:</translation>
    </message>
    <message>
        <source>Enter a label for this address to add it to the list of used addresses</source>
        <translation>Geben Sie der Adresse eine Bezeichnung, dann kommt sie in die Liste der benutzten Adressen</translation>
    </message>
    <message>
        <source>Enter a label for this address to add it to your address book</source>
        <translation>Geben Sie der Adresse eine Bezeichnung, dann kommt sie ins Adressbuch</translation>
    </message>
    <message>
        <source>A&amp;mount:</source>
        <translation>&amp;Betrag:</translation>
    </message>
    <message>
        <source>Message:</source>
        <translation>Nachricht:</translation>
    </message>
    <message>
        <source>A message that was attached to the varnex: URI which will be stored with the transaction for your reference. Note: This message will not be sent over the Varnex network.</source>
        <translation>Eine Nachricht, die mit dem Link (varnex:) kam. Sie wird für Sie bei der Transaktion gespeichert und nicht über das Varnex-Netzwerk gesendet.</translation>
    </message>
    <message>
        <source>This is an unverified payment request.</source>
        <translation>Dies ist eine ungeprüfte Zahlungsaufforderung.</translation>
    </message>
    <message>
        <source>Pay To:</source>
        <translation>Empfänger:</translation>
    </message>
    <message>
        <source>Memo:</source>
        <translation>Notiz:</translation>
    </message>
    <message>
        <source>This is a verified payment request.</source>
        <translation>Dies ist eine geprüfte Zahlungsaufforderung.</translation>
    </message>
</context>
<context>
    <name>ShutdownWindow</name>
    <message>
        <source>Varnex Core is shutting down...</source>
        <translation>Varnex Core wird beendet …</translation>
    </message>
    <message>
        <source>Do not shut down the computer until this window disappears.</source>
        <translation>Schalten Sie den Rechner nicht aus, bevor dieses Fenster verschwindet.</translation>
    </message>
</context>
<context>
    <name>SignVerifyMessageDialog</name>
    <message>
        <source>Signatures - Sign / Verify a Message</source>
        <translation>Signaturen – Nachrichten signieren und prüfen</translation>
    </message>
    <message>
        <source>&amp;Sign Message</source>
        <translation>&amp;Signieren</translation>
    </message>
    <message>
        <source>You can sign messages with your addresses to prove you own them. Be careful not to sign anything vague, as phishing attacks may try to trick you into signing your identity over to them. Only sign fully-detailed statements you agree to.</source>
        <translation>Mit Ihren Adressen können Sie Nachrichten signieren und so beweisen, dass sie Ihnen gehören. Signieren Sie nichts Ungenaues: Betrüger könnten sich damit für Sie ausgeben. Signieren Sie nur ausführliche Aussagen, denen Sie zustimmen.</translation>
    </message>
    <message>
        <source>The VRX address to sign the message with</source>
        <translation>Die VRX-Adresse, mit der die Nachricht signiert wird</translation>
    </message>
    <message>
        <source>Choose previously used address</source>
        <translation>Eine Adresse aus dem Adressbuch wählen</translation>
    </message>
    <message>
        <source>Paste address from clipboard</source>
        <translation>Adresse aus der Zwischenablage einfügen</translation>
    </message>
    <message>
        <source>Enter the message you want to sign here</source>
        <translation>Geben Sie hier die Nachricht ein, die Sie signieren wollen</translation>
    </message>
    <message>
        <source>Signature</source>
        <translation>Signatur</translation>
    </message>
    <message>
        <source>Click &quot;Sign Message&quot; to generate signature</source>
        <translation>Mit „Nachricht signieren“ entsteht hier die Signatur</translation>
    </message>
    <message>
        <source>Copy the current signature to the system clipboard</source>
        <translation>Die Signatur in die Zwischenablage kopieren</translation>
    </message>
    <message>
        <source>Sign the message to prove you own this VRX address</source>
        <translation>Die Nachricht signieren, um zu beweisen, dass diese VRX-Adresse Ihnen gehört</translation>
    </message>
    <message>
        <source>Sign &amp;Message</source>
        <translation>&amp;Nachricht signieren</translation>
    </message>
    <message>
        <source>Reset all sign message fields</source>
        <translation>Alle Felder dieser Seite leeren</translation>
    </message>
    <message>
        <source>&amp;Clear All</source>
        <translation>A&amp;lles leeren</translation>
    </message>
    <message>
        <source>&amp;Verify Message</source>
        <translation>Prü&amp;fen</translation>
    </message>
    <message>
        <source>Enter the signing address, message (ensure you copy line breaks, spaces, tabs, etc. exactly) and signature below to verify the message. Be careful not to read more into the signature than what is in the signed message itself, to avoid being tricked by a man-in-the-middle attack.</source>
        <translation>Geben Sie hier die Adresse, die Nachricht (mit allen Zeilenumbrüchen, Leerzeichen und Tabulatoren) und die Signatur ein, um die Nachricht zu prüfen. Die Signatur beweist nur, was in der Nachricht selbst steht: Lesen Sie nicht mehr hinein, sonst kann Sie ein Dritter täuschen, der Nachrichten weiterreicht.</translation>
    </message>
    <message>
        <source>The VRX address the message was signed with</source>
        <translation>Die VRX-Adresse, mit der die Nachricht signiert wurde</translation>
    </message>
    <message>
        <source>Verify the message to ensure it was signed with the specified VRX address</source>
        <translation>Prüfen, ob die Nachricht mit dieser VRX-Adresse signiert wurde</translation>
    </message>
    <message>
        <source>Verify &amp;Message</source>
        <translation>&amp;Nachricht prüfen</translation>
    </message>
    <message>
        <source>Reset all verify message fields</source>
        <translation>Alle Felder dieser Seite leeren</translation>
    </message>
    <message>
        <source>The entered address does not refer to a key.</source>
        <translation>Zu dieser Adresse gehört kein Schlüssel.</translation>
    </message>
    <message>
        <source>The entered address is invalid.</source>
        <translation>Die Adresse ist ungültig.</translation>
    </message>
    <message>
        <source>Please check the address and try again.</source>
        <translation>Bitte prüfen Sie die Adresse und versuchen Sie es noch einmal.</translation>
    </message>
    <message>
        <source>Wallet unlock was cancelled.</source>
        <translation>Die Wallet wurde nicht entsperrt.</translation>
    </message>
    <message>
        <source>Private key for the entered address is not available.</source>
        <translation>Der private Schlüssel dieser Adresse ist nicht vorhanden.</translation>
    </message>
    <message>
        <source>Message signing failed.</source>
        <translation>Die Nachricht konnte nicht signiert werden.</translation>
    </message>
    <message>
        <source>Message signed.</source>
        <translation>Die Nachricht ist signiert.</translation>
    </message>
    <message>
        <source>The signature could not be decoded.</source>
        <translation>Die Signatur ist unlesbar.</translation>
    </message>
    <message>
        <source>The signature did not match the message digest.</source>
        <translation>Die Signatur passt nicht zur Nachricht.</translation>
    </message>
    <message>
        <source>Message verified.</source>
        <translation>Die Signatur ist gültig.</translation>
    </message>
    <message>
        <source>Message verification failed.</source>
        <translation>Die Signatur ist ungültig.</translation>
    </message>
    <message>
        <source>Please check the signature and try again.</source>
        <translation>Bitte prüfen Sie die Signatur, und versuchen Sie es noch einmal.</translation>
    </message>
</context>
<context>
    <name>SplashScreen</name>
    <message>
        <source>[testnet]</source>
        <translation>[Testnetz]</translation>
    </message>
    <message>
        <source>[regtest]</source>
        <translation>[regtest]</translation>
    </message>
    <message>
        <source>Version %1</source>
        <translation>Version %1</translation>
    </message>
    <message>
        <source>Varnex Core</source>
        <translation>Varnex Core</translation>
    </message>
</context>
<context>
    <name>StatusBar</name>
    <message numerus="yes">
        <source>%n active connection(s) to Varnex network</source>
        <translation>
            <numerusform>%n aktive Verbindung zum Varnex-Netzwerk</numerusform>
            <numerusform>%n aktive Verbindungen zum Varnex-Netzwerk</numerusform>
        </translation>
    </message>
    <message>
        <source>Active</source>
        <translation>Aktiv</translation>
    </message>
    <message>
        <source>Not Active</source>
        <translation>Nicht aktiv</translation>
    </message>
    <message>
        <source>Staking is active
 MultiSend: %1</source>
        <translation>Staking ist aktiv
 MultiSend: %1</translation>
    </message>
    <message>
        <source>Staking is not active
 MultiSend: %1</source>
        <translation>Staking ist nicht aktiv
 MultiSend: %1</translation>
    </message>
    <message>
        <source>Wallet is &lt;b&gt;encrypted&lt;/b&gt; and currently &lt;b&gt;locked&lt;/b&gt;</source>
        <translation>Die Wallet ist &lt;b&gt;verschlüsselt&lt;/b&gt; und zurzeit &lt;b&gt;gesperrt&lt;/b&gt;</translation>
    </message>
    <message>
        <source>Wallet is &lt;b&gt;encrypted&lt;/b&gt; and currently &lt;b&gt;unlocked&lt;/b&gt;</source>
        <translation>Die Wallet ist &lt;b&gt;verschlüsselt&lt;/b&gt; und zurzeit &lt;b&gt;entsperrt&lt;/b&gt;</translation>
    </message>
    <message>
        <source>Wallet is &lt;b&gt;encrypted&lt;/b&gt; and currently &lt;b&gt;unlocked&lt;/b&gt; for staking only</source>
        <translation>Die Wallet ist &lt;b&gt;verschlüsselt&lt;/b&gt; und zurzeit nur zum Staking &lt;b&gt;entsperrt&lt;/b&gt;</translation>
    </message>
</context>
<context>
    <name>SyncProgress</name>
    <message numerus="yes">
        <source>%n week(s)</source>
        <translation>
            <numerusform>%n Woche</numerusform>
            <numerusform>%n Wochen</numerusform>
        </translation>
    </message>
    <message numerus="yes">
        <source>%n hour(s)</source>
        <translation>
            <numerusform>%n Stunde</numerusform>
            <numerusform>%n Stunden</numerusform>
        </translation>
    </message>
    <message numerus="yes">
        <source>%n day(s)</source>
        <translation>
            <numerusform>%n Tag</numerusform>
            <numerusform>%n Tage</numerusform>
        </translation>
    </message>
    <message>
        <source>%1 and %2</source>
        <translation>%1 und %2</translation>
    </message>
    <message numerus="yes">
        <source>%n year(s)</source>
        <translation>
            <numerusform>%n Jahr</numerusform>
            <numerusform>%n Jahre</numerusform>
        </translation>
    </message>
    <message>
        <source>Synchronizing with network...</source>
        <translation>Abgleich mit dem Netzwerk …</translation>
    </message>
    <message>
        <source>Importing blocks from disk...</source>
        <translation>Blöcke werden von der Festplatte importiert …</translation>
    </message>
    <message>
        <source>Reindexing blocks on disk...</source>
        <translation>Blöcke auf der Festplatte werden neu indiziert …</translation>
    </message>
    <message>
        <source>No block source available...</source>
        <translation>Keine Quelle für Blöcke …</translation>
    </message>
    <message>
        <source>Synchronization pending...</source>
        <translation>Abgleich steht aus …</translation>
    </message>
    <message>
        <source>Synchronizing sporks...</source>
        <translation>Sporks werden abgeglichen …</translation>
    </message>
    <message>
        <source>Synchronizing masternodes...</source>
        <translation>Masternodes werden abgeglichen …</translation>
    </message>
    <message>
        <source>Synchronizing masternode winners...</source>
        <translation>Masternode-Gewinner werden abgeglichen …</translation>
    </message>
    <message>
        <source>Synchronizing budgets...</source>
        <translation>Budgets werden abgeglichen …</translation>
    </message>
    <message>
        <source>Synchronizing community proposals...</source>
        <translation>Vorschläge der Gemeinschaft werden abgeglichen …</translation>
    </message>
    <message>
        <source>Synchronization failed</source>
        <translation>Abgleich fehlgeschlagen</translation>
    </message>
    <message>
        <source>Synchronization finished</source>
        <translation>Abgleich beendet</translation>
    </message>
    <message numerus="yes">
        <source>Processed %n blocks of transaction history.</source>
        <translation>
            <numerusform>%n Block mit Transaktionen gelesen.</numerusform>
            <numerusform>%n Blöcke mit Transaktionen gelesen.</numerusform>
        </translation>
    </message>
    <message>
        <source>Synchronizing additional data: %p%</source>
        <translation>Weitere Daten werden abgeglichen: %p%</translation>
    </message>
    <message>
        <source>Up to date</source>
        <translation>Auf dem neuesten Stand</translation>
    </message>
    <message>
        <source>%1 behind. Scanning block %2</source>
        <translation>%1 zurück. Block %2 wird gelesen</translation>
    </message>
    <message>
        <source>Catching up...</source>
        <translation>Wird aufgeholt …</translation>
    </message>
    <message>
        <source>Last received block was generated %1 ago.</source>
        <translation>Der letzte empfangene Block ist %1 alt.</translation>
    </message>
    <message>
        <source>Transactions after this will not yet be visible.</source>
        <translation>Spätere Transaktionen sind noch nicht zu sehen.</translation>
    </message>
</context>
<context>
    <name>TrafficGraphWidget</name>
    <message>
        <source>KB/s</source>
        <translation>KB/s</translation>
    </message>
</context>
<context>
    <name>TransactionDesc</name>
    <message>
        <source>%1/offline</source>
        <translation>%1/offline</translation>
    </message>
    <message>
        <source>%1 confirmations</source>
        <translation>%1 Bestätigungen</translation>
    </message>
    <message>
        <source>%1/unconfirmed</source>
        <translation>%1/unbestätigt</translation>
    </message>
    <message>
        <source>%1/offline (verified via QuickTX)</source>
        <translation>%1/offline (durch QuickTX bestätigt)</translation>
    </message>
    <message>
        <source>%1 confirmations (verified via QuickTX)</source>
        <translation>%1 Bestätigungen (durch QuickTX bestätigt)</translation>
    </message>
    <message>
        <source>%1/confirmed (verified via QuickTX)</source>
        <translation>%1/bestätigt (durch QuickTX)</translation>
    </message>
    <message>
        <source>%1/offline (QuickTX verification failed)</source>
        <translation>%1/offline (Bestätigung durch QuickTX gescheitert)</translation>
    </message>
    <message>
        <source>%1/confirmed (QuickTX verification failed)</source>
        <translation>%1/bestätigt (Bestätigung durch QuickTX gescheitert)</translation>
    </message>
    <message>
        <source>%1/offline (QuickTX verification in progress - %2 of %3 signatures)</source>
        <translation>%1/offline (QuickTX läuft: %2 von %3 Signaturen)</translation>
    </message>
    <message>
        <source>%1 confirmations (QuickTX verification in progress - %2 of %3 signatures)</source>
        <translation>%1 Bestätigungen (QuickTX läuft: %2 von %3 Signaturen)</translation>
    </message>
    <message>
        <source>%1/confirmed (QuickTX verification in progress - %2 of %3 signatures )</source>
        <translation>%1/bestätigt (QuickTX läuft: %2 von %3 Signaturen)</translation>
    </message>
    <message>
        <source>Date</source>
        <translation>Datum</translation>
    </message>
    <message>
        <source>Net amount</source>
        <translation>Nettobetrag</translation>
    </message>
    <message>
        <source>Transaction ID</source>
        <translation>Transaktions-ID</translation>
    </message>
    <message>
        <source>Output index</source>
        <translation>Nummer der Ausgabe</translation>
    </message>
    <message>
        <source>Generated coins must mature %1 blocks before they can be spent. When you generated this block, it was broadcast to the network to be added to the block chain. If it fails to get into the chain, its state will change to &quot;not accepted&quot; and it won&apos;t be spendable. This may occasionally happen if another node generates a block within a few seconds of yours.</source>
        <translation>Erzeugte Coins müssen %1 Blöcke reifen, bevor Sie sie ausgeben können. Als Sie diesen Block erzeugt haben, wurde er im Netz verbreitet, um in die Blockchain zu kommen. Gelingt das nicht, wird er „nicht angenommen“, und die Coins können nicht ausgegeben werden. Das kommt manchmal vor, wenn ein anderer Knoten fast gleichzeitig einen Block erzeugt.</translation>
    </message>
    <message numerus="yes">
        <source>Open for %n more block(s)</source>
        <translation>
            <numerusform>Offen für %n weiteren Block</numerusform>
            <numerusform>Offen für %n weitere Blöcke</numerusform>
        </translation>
    </message>
    <message>
        <source>Open until %1</source>
        <translation>Offen bis %1</translation>
    </message>
    <message>
        <source>conflicted</source>
        <translation>im Widerspruch zu einer anderen</translation>
    </message>
    <message>
        <source>, has not been successfully broadcast yet</source>
        <translation>, noch nicht verbreitet</translation>
    </message>
    <message numerus="yes">
        <source>, broadcast through %n node(s)</source>
        <translation>
            <numerusform>, über %n Knoten verbreitet</numerusform>
            <numerusform>, über %n Knoten verbreitet</numerusform>
        </translation>
    </message>
    <message>
        <source>Status</source>
        <translation>Status</translation>
    </message>
    <message>
        <source>Source</source>
        <translation>Quelle</translation>
    </message>
    <message>
        <source>Generated</source>
        <translation>Erzeugt</translation>
    </message>
    <message>
        <source>From</source>
        <translation>Von</translation>
    </message>
    <message>
        <source>own address</source>
        <translation>eigene Adresse</translation>
    </message>
    <message>
        <source>watch-only</source>
        <translation>nur beobachtet</translation>
    </message>
    <message>
        <source>label</source>
        <translation>Bezeichnung</translation>
    </message>
    <message>
        <source>unknown</source>
        <translation>unbekannt</translation>
    </message>
    <message>
        <source>To</source>
        <translation>An</translation>
    </message>
    <message>
        <source>Credit</source>
        <translation>Gutschrift</translation>
    </message>
    <message>
        <source>Total debit</source>
        <translation>Belastung insgesamt</translation>
    </message>
    <message>
        <source>Total credit</source>
        <translation>Gutschrift insgesamt</translation>
    </message>
    <message>
        <source>Transaction fee</source>
        <translation>Transaktionsgebühr</translation>
    </message>
    <message>
        <source>not accepted</source>
        <translation>nicht angenommen</translation>
    </message>
    <message numerus="yes">
        <source>matures in %n more block(s)</source>
        <translation>
            <numerusform>reif in %n weiteren Block</numerusform>
            <numerusform>reif in %n weiteren Blöcken</numerusform>
        </translation>
    </message>
    <message>
        <source>Debit</source>
        <translation>Belastung</translation>
    </message>
    <message>
        <source>Message</source>
        <translation>Nachricht</translation>
    </message>
    <message>
        <source>Comment</source>
        <translation>Kommentar</translation>
    </message>
    <message>
        <source>Merchant</source>
        <translation>Händler</translation>
    </message>
    <message>
        <source>Debug information</source>
        <translation>Angaben zur Fehlersuche</translation>
    </message>
    <message>
        <source>Transaction</source>
        <translation>Transaktion</translation>
    </message>
    <message>
        <source>Inputs</source>
        <translation>Eingaben</translation>
    </message>
    <message>
        <source>true</source>
        <translation>ja</translation>
    </message>
    <message>
        <source>false</source>
        <translation>nein</translation>
    </message>
    <message>
        <source>Amount</source>
        <translation>Betrag</translation>
    </message>
</context>
<context>
    <name>TransactionDescDialog</name>
    <message>
        <source>Transaction details</source>
        <translation>Einzelheiten der Transaktion</translation>
    </message>
    <message>
        <source>This pane shows a detailed description of the transaction</source>
        <translation>Hier steht alles über die Transaktion</translation>
    </message>
</context>
<context>
    <name>TransactionTableModel</name>
    <message>
        <source>Mined</source>
        <translation>Geschürft</translation>
    </message>
    <message>
        <source>Minted</source>
        <translation>Durch Staking</translation>
    </message>
    <message>
        <source>Sent to</source>
        <translation>Gesendet an</translation>
    </message>
    <message>
        <source>Received with</source>
        <translation>Empfangen über</translation>
    </message>
    <message>
        <source>Masternode Reward</source>
        <translation>Masternode-Belohnung</translation>
    </message>
    <message>
        <source>Received from</source>
        <translation>Empfangen von</translation>
    </message>
    <message>
        <source>Payment to yourself</source>
        <translation>Zahlung an Sie selbst</translation>
    </message>
    <message>
        <source>Date</source>
        <translation>Datum</translation>
    </message>
    <message>
        <source>Type</source>
        <translation>Art</translation>
    </message>
    <message>
        <source>Address</source>
        <translation>Adresse</translation>
    </message>
    <message>
        <source>Transaction status. Hover over this field to show number of confirmations.</source>
        <translation>Status der Transaktion. Halten Sie den Mauszeiger darüber, um die Zahl der Bestätigungen zu sehen.</translation>
    </message>
    <message>
        <source>Whether or not a watch-only address is involved in this transaction.</source>
        <translation>Ob eine nur beobachtete Adresse an der Transaktion beteiligt ist.</translation>
    </message>
    <message>
        <source>Date and time that the transaction was received.</source>
        <translation>Datum und Uhrzeit, zu der die Transaktion eintraf.</translation>
    </message>
    <message>
        <source>Type of transaction.</source>
        <translation>Art der Transaktion.</translation>
    </message>
    <message>
        <source>Destination address of transaction.</source>
        <translation>Zieladresse der Transaktion.</translation>
    </message>
    <message>
        <source>Amount removed from or added to balance.</source>
        <translation>Betrag, der vom Guthaben abging oder hinzukam.</translation>
    </message>
    <message numerus="yes">
        <source>Open for %n more block(s)</source>
        <translation>
            <numerusform>Offen für %n weiteren Block</numerusform>
            <numerusform>Offen für %n weitere Blöcke</numerusform>
        </translation>
    </message>
    <message>
        <source>Open until %1</source>
        <translation>Offen bis %1</translation>
    </message>
    <message>
        <source>Offline</source>
        <translation>Nicht verbunden</translation>
    </message>
    <message>
        <source>Unconfirmed</source>
        <translation>Unbestätigt</translation>
    </message>
    <message>
        <source>Confirming (%1 of %2 recommended confirmations)</source>
        <translation>Wird bestätigt (%1 von %2 empfohlenen Bestätigungen)</translation>
    </message>
    <message>
        <source>Confirmed (%1 confirmations)</source>
        <translation>Bestätigt (%1 Bestätigungen)</translation>
    </message>
    <message>
        <source>Conflicted</source>
        <translation>Widersprüchlich</translation>
    </message>
    <message>
        <source>Immature (%1 confirmations, will be available after %2)</source>
        <translation>Unreif (%1 Bestätigungen, verfügbar nach %2)</translation>
    </message>
    <message>
        <source>This block was not received by any other nodes and will probably not be accepted!</source>
        <translation>Diesen Block hat kein anderer Knoten erhalten. Wahrscheinlich wird er nicht angenommen!</translation>
    </message>
    <message>
        <source>Orphan Block - Generated but not accepted. This does not impact your holdings.</source>
        <translation>Verwaister Block: erzeugt, aber nicht angenommen. Ihr Guthaben ändert das nicht.</translation>
    </message>
    <message>
        <source>(n/a)</source>
        <translation>(k. A.)</translation>
    </message>
    <message>
        <source>watch-only</source>
        <translation>nur beobachtet</translation>
    </message>
</context>
<context>
    <name>TransactionView</name>
    <message>
        <source>Confirmed</source>
        <translation>Bestätigt</translation>
    </message>
    <message>
        <source>Date</source>
        <translation>Datum</translation>
    </message>
    <message>
        <source>Type</source>
        <translation>Art</translation>
    </message>
    <message>
        <source>Label</source>
        <translation>Bezeichnung</translation>
    </message>
    <message>
        <source>Address</source>
        <translation>Adresse</translation>
    </message>
    <message>
        <source>ID</source>
        <translation>ID</translation>
    </message>
    <message>
        <source>Watch-only</source>
        <translation>Nur beobachtet</translation>
    </message>
    <message>
        <source>All</source>
        <translation>Alle</translation>
    </message>
    <message>
        <source>Today</source>
        <translation>Heute</translation>
    </message>
    <message>
        <source>This week</source>
        <translation>Diese Woche</translation>
    </message>
    <message>
        <source>This month</source>
        <translation>Diesen Monat</translation>
    </message>
    <message>
        <source>Last month</source>
        <translation>Letzten Monat</translation>
    </message>
    <message>
        <source>This year</source>
        <translation>Dieses Jahr</translation>
    </message>
    <message>
        <source>Range...</source>
        <translation>Zeitraum …</translation>
    </message>
    <message>
        <source>Most Common</source>
        <translation>Die häufigsten</translation>
    </message>
    <message>
        <source>Received with</source>
        <translation>Empfangen über</translation>
    </message>
    <message>
        <source>Sent to</source>
        <translation>Gesendet an</translation>
    </message>
    <message>
        <source>To yourself</source>
        <translation>An Sie selbst</translation>
    </message>
    <message>
        <source>Mined</source>
        <translation>Geschürft</translation>
    </message>
    <message>
        <source>Minted</source>
        <translation>Durch Staking</translation>
    </message>
    <message>
        <source>Masternode Reward</source>
        <translation>Masternode-Belohnung</translation>
    </message>
    <message>
        <source>Other</source>
        <translation>Andere</translation>
    </message>
    <message>
        <source>Enter address or label to search</source>
        <translation>Adresse oder Bezeichnung suchen</translation>
    </message>
    <message>
        <source>Min amount</source>
        <translation>Mindestbetrag</translation>
    </message>
    <message>
        <source>Range:</source>
        <translation>Zeitraum:</translation>
    </message>
    <message>
        <source>to</source>
        <translation>bis</translation>
    </message>
    <message>
        <source>Copy address</source>
        <translation>Adresse kopieren</translation>
    </message>
    <message>
        <source>Copy label</source>
        <translation>Bezeichnung kopieren</translation>
    </message>
    <message>
        <source>Copy amount</source>
        <translation>Betrag kopieren</translation>
    </message>
    <message>
        <source>Copy transaction ID</source>
        <translation>Transaktions-ID kopieren</translation>
    </message>
    <message>
        <source>Edit label</source>
        <translation>Bezeichnung ändern</translation>
    </message>
    <message>
        <source>Show transaction details</source>
        <translation>Einzelheiten der Transaktion zeigen</translation>
    </message>
    <message>
        <source>Export Transaction History</source>
        <translation>Transaktionen exportieren</translation>
    </message>
    <message>
        <source>Comma separated file (*.csv)</source>
        <translation>Durch Kommas getrennte Werte (*.csv)</translation>
    </message>
    <message>
        <source>Exporting Successful</source>
        <translation>Export gelungen</translation>
    </message>
    <message>
        <source>The transaction history was successfully saved to %1.</source>
        <translation>Die Transaktionen wurden in %1 gespeichert.</translation>
    </message>
    <message>
        <source>Exporting Failed</source>
        <translation>Export fehlgeschlagen</translation>
    </message>
    <message>
        <source>There was an error trying to save the transaction history to %1.</source>
        <translation>Die Transaktionen konnten nicht in %1 gespeichert werden.</translation>
    </message>
</context>
<context>
    <name>TransactionsPage</name>
    <message>
        <source>HISTORY</source>
        <translation>VERLAUF</translation>
    </message>
    <message>
        <source>&amp;Export</source>
        <translation>E&amp;xportieren</translation>
    </message>
    <message>
        <source>Export the data in the current tab to a file</source>
        <translation>Die Daten dieser Seite in eine Datei exportieren</translation>
    </message>
    <message>
        <source>Selected amount:</source>
        <translation>Ausgewählter Betrag:</translation>
    </message>
</context>
<context>
    <name>UnitDisplayStatusBarControl</name>
    <message>
        <source>Unit to show amounts in. Click to select another unit.</source>
        <translation>Einheit der Beträge. Klicken, um eine andere zu wählen.</translation>
    </message>
</context>
<context>
    <name>WalletFrame</name>
    <message>
        <source>No wallet has been loaded.</source>
        <translation>Es ist keine Wallet geladen.</translation>
    </message>
</context>
<context>
    <name>WalletModel</name>
    <message>
        <source>Wallet</source>
        <translation>Wallet</translation>
    </message>
    <message>
        <source>QuickTX doesn&apos;t support sending values that high yet. Transactions are currently limited to %1 VRX.</source>
        <translation>So hohe Beträge kann QuickTX noch nicht überweisen. Zurzeit sind höchstens %1 VRX möglich.</translation>
    </message>
    <message>
        <source>The change could not be stored in the wallet: the disk may be full.</source>
        <translation>Die Änderung konnte nicht in der Wallet gespeichert werden: Vielleicht ist der Datenträger voll.</translation>
    </message>
</context>
<context>
    <name>WalletView</name>
    <message>
        <source>Date: %1
Amount: %2
Type: %3
Address: %4
</source>
        <translation>Datum: %1
Betrag: %2
Art: %3
Adresse: %4
</translation>
    </message>
    <message>
        <source>Incoming transaction</source>
        <translation>Eingehende Transaktion</translation>
    </message>
    <message>
        <source>Sent MultiSend transaction</source>
        <translation>Gesendete MultiSend-Transaktion</translation>
    </message>
    <message>
        <source>Sent transaction</source>
        <translation>Gesendete Transaktion</translation>
    </message>
    <message>
        <source>Backup Wallet</source>
        <translation>Wallet sichern</translation>
    </message>
    <message>
        <source>Wallet Data (*.dat)</source>
        <translation>Wallet-Daten (*.dat)</translation>
    </message>
    <message>
        <source>Backup Successful</source>
        <translation>Sicherung gelungen</translation>
    </message>
    <message>
        <source>The wallet data was successfully saved to %1.</source>
        <translation>Die Wallet wurde in %1 gesichert.</translation>
    </message>
    <message>
        <source>Backup Failed</source>
        <translation>Sicherung fehlgeschlagen</translation>
    </message>
    <message>
        <source>There was an error trying to save the wallet data to %1.</source>
        <translation>Die Wallet konnte nicht in %1 gesichert werden.</translation>
    </message>
</context>
<context>
    <name>varnex-core</name>
    <message>
        <source>Importing...</source>
        <translation>Importieren …</translation>
    </message>
    <message>
        <source>Verifying blocks...</source>
        <translation>Blöcke werden geprüft …</translation>
    </message>
    <message>
        <source>Invalid %s: %s</source>
        <translation>Ungültig: %s: %s</translation>
    </message>
    <message>
        <source>Invalid private key.</source>
        <translation>Ungültiger privater Schlüssel.</translation>
    </message>
    <message>
        <source>Could not parse masternode.conf</source>
        <translation>masternode.conf kann nicht gelesen werden</translation>
    </message>
    <message>
        <source>Line: %d</source>
        <translation>Zeile: %d</translation>
    </message>
    <message>
        <source>Loading addresses...</source>
        <translation>Adressen werden geladen …</translation>
    </message>
    <message>
        <source>Warning: Please check that your computer&apos;s date and time are correct! If your clock is wrong Varnex Core will not work properly.</source>
        <translation>Warnung: Bitte prüfen Sie Datum und Uhrzeit Ihres Rechners! Geht die Uhr falsch, arbeitet Varnex Core nicht richtig.</translation>
    </message>
    <message>
        <source>Warning</source>
        <translation>Warnung</translation>
    </message>
    <message>
        <source>Unable to bind to %s on this computer. Varnex Core is probably already running.</source>
        <translation>%s ist auf diesem Rechner belegt. Wahrscheinlich läuft Varnex Core schon.</translation>
    </message>
    <message>
        <source>Unable to bind to %s on this computer (bind returned error %s)</source>
        <translation>%s kann auf diesem Rechner nicht verwendet werden (Fehler: %s)</translation>
    </message>
    <message>
        <source>Error: Listening for incoming connections failed (listen returned error %s)</source>
        <translation>Fehler: Eingehende Verbindungen können nicht angenommen werden (%s)</translation>
    </message>
    <message>
        <source>%s, a part of the block chain, cannot be opened: %s</source>
        <translation>%s, ein Teil der Blockchain, kann nicht geöffnet werden: %s</translation>
    </message>
    <message>
        <source>Loading block index...</source>
        <translation>Blockindex wird geladen …</translation>
    </message>
    <message>
        <source>Error loading block database</source>
        <translation>Fehler beim Laden der Blockdatenbank</translation>
    </message>
    <message>
        <source>Incorrect or no genesis block found. Wrong datadir for network?</source>
        <translation>Der erste Block fehlt oder ist falsch. Gehört das Datenverzeichnis zu einem anderen Netzwerk?</translation>
    </message>
    <message>
        <source>Error initializing block database</source>
        <translation>Fehler beim Einrichten der Blockdatenbank</translation>
    </message>
    <message>
        <source>You need to rebuild the database using -reindex to change -txindex</source>
        <translation>Um -txindex zu ändern, muss die Datenbank mit -reindex neu aufgebaut werden</translation>
    </message>
    <message>
        <source>Corrupted block database detected</source>
        <translation>Die Blockdatenbank ist beschädigt</translation>
    </message>
    <message>
        <source>Error opening block database</source>
        <translation>Fehler beim Öffnen der Blockdatenbank</translation>
    </message>
    <message>
        <source>Do you want to rebuild the block database now?</source>
        <translation>Soll die Blockdatenbank jetzt neu aufgebaut werden?</translation>
    </message>
    <message>
        <source>Start once with -reindex to rebuild it.</source>
        <translation>Starten Sie einmal mit -reindex, um sie neu aufzubauen.</translation>
    </message>
    <message>
        <source>Preparing for resync...</source>
        <translation>Neuer Abgleich wird vorbereitet …</translation>
    </message>
    <message>
        <source>ZeroMQ notifications are not sent. The reason stands in debug.log.</source>
        <translation>ZeroMQ-Benachrichtigungen werden nicht gesendet. Der Grund steht in debug.log.</translation>
    </message>
    <message>
        <source>Error</source>
        <translation>Fehler</translation>
    </message>
    <message>
        <source>Information</source>
        <translation>Hinweis</translation>
    </message>
    <message>
        <source>Unable to sign spork message, wrong key?</source>
        <translation>Spork-Nachrichten können nicht signiert werden. Falscher Schlüssel?</translation>
    </message>
    <message>
        <source>Loading sporks...</source>
        <translation>Sporks werden geladen …</translation>
    </message>
    <message>
        <source>Loading masternode cache...</source>
        <translation>Masternodes werden geladen …</translation>
    </message>
    <message>
        <source>You must specify a masternodeprivkey in the configuration. Please see documentation for help.</source>
        <translation>In der Konfiguration fehlt masternodeprivkey. Hilfe gibt die Dokumentation.</translation>
    </message>
    <message>
        <source>Invalid masternodeprivkey. Please see documenation.</source>
        <translation>masternodeprivkey ist ungültig. Hilfe gibt die Dokumentation.</translation>
    </message>
    <message>
        <source>Unknown network specified in -onlynet: &apos;%s&apos;</source>
        <translation>Unbekanntes Netzwerk in -onlynet: „%s“</translation>
    </message>
    <message>
        <source>Invalid netmask specified in -whitelist: &apos;%s&apos;</source>
        <translation>Ungültige Netzmaske in -whitelist: „%s“</translation>
    </message>
    <message>
        <source>Lookup(): Invalid -proxy address or hostname: &apos;%s&apos;</source>
        <translation>Die Adresse in -proxy wird nicht gefunden: „%s“</translation>
    </message>
    <message>
        <source>isValid(): Invalid -proxy address or hostname: &apos;%s&apos;</source>
        <translation>Ungültige Adresse in -proxy: „%s“</translation>
    </message>
    <message>
        <source>Invalid -onion address or hostname: &apos;%s&apos;</source>
        <translation>Ungültige Adresse in -onion: „%s“</translation>
    </message>
    <message>
        <source>Cannot resolve -bind address: &apos;%s&apos;</source>
        <translation>Die Adresse in -bind wird nicht gefunden: „%s“</translation>
    </message>
    <message>
        <source>Cannot resolve -whitebind address: &apos;%s&apos;</source>
        <translation>Die Adresse in -whitebind wird nicht gefunden: „%s“</translation>
    </message>
    <message>
        <source>Need to specify a port with -whitebind: &apos;%s&apos;</source>
        <translation>-whitebind braucht einen Port: „%s“</translation>
    </message>
    <message>
        <source>Failed to listen on any port. Use -listen=0 if you want this.</source>
        <translation>Kein Port kann geöffnet werden. Verwenden Sie -listen=0, wenn Sie das wollen.</translation>
    </message>
    <message>
        <source>Cannot resolve -externalip address: &apos;%s&apos;</source>
        <translation>Die Adresse in -externalip wird nicht gefunden: „%s“</translation>
    </message>
    <message>
        <source>Connecting only to the %u addresses that -connect names.</source>
        <translation>Verbunden wird nur mit den %u Adressen, die -connect nennt.</translation>
    </message>
    <message>
        <source>Connecting only to the %u addresses that -connect names, and listening to nobody.</source>
        <translation>Verbunden wird nur mit den %u Adressen, die -connect nennt. Niemand kann sich von außen verbinden.</translation>
    </message>
    <message>
        <source>Done loading</source>
        <translation>Alles geladen</translation>
    </message>
    <message>
        <source>Invalid amount for -minrelaytxfee=&lt;amount&gt;: &apos;%s&apos;</source>
        <translation>Ungültiger Betrag für -minrelaytxfee=&lt;Betrag&gt;: „%s“</translation>
    </message>
    <message>
        <source>Warning: Unsupported argument -debugnet ignored, use -debug=net.</source>
        <translation>Warnung: -debugnet gibt es nicht mehr und wird übergangen. Verwenden Sie -debug=net.</translation>
    </message>
    <message>
        <source>Error: Unsupported argument -socks found. Setting SOCKS version isn&apos;t possible anymore, only SOCKS5 proxies are supported.</source>
        <translation>Fehler: -socks gibt es nicht mehr. Die SOCKS-Version kann nicht gewählt werden, nur SOCKS5-Proxys gehen.</translation>
    </message>
    <message>
        <source>Error: Unsupported argument -tor found, use -onion.</source>
        <translation>Fehler: -tor gibt es nicht mehr. Verwenden Sie -onion.</translation>
    </message>
    <message>
        <source>Error: Unsupported argument -checklevel found.</source>
        <translation>Fehler: -checklevel gibt es nicht mehr.</translation>
    </message>
    <message>
        <source>Warning: Unsupported argument -benchmark ignored, use -debug=bench.</source>
        <translation>Warnung: -benchmark gibt es nicht mehr und wird übergangen. Verwenden Sie -debug=bench.</translation>
    </message>
    <message>
        <source>Not enough file descriptors available.</source>
        <translation>Es können nicht genug Dateien geöffnet werden.</translation>
    </message>
    <message>
        <source>%s takes a number: &apos;%s&apos; counts as %d.</source>
        <translation>%s braucht eine Zahl: „%s“ zählt als %d.</translation>
    </message>
    <message>
        <source>Waiting for another program to let go of the data directory...</source>
        <translation>Ein anderes Programm benutzt das Datenverzeichnis noch. Bitte warten …</translation>
    </message>
    <message>
        <source>Initialization sanity check failed. Varnex Core is shutting down.</source>
        <translation>Die Prüfung beim Start ist fehlgeschlagen. Varnex Core wird beendet.</translation>
    </message>
    <message>
        <source>Cannot write to data directory %s: %s</source>
        <translation>In das Datenverzeichnis %s kann nicht geschrieben werden: %s</translation>
    </message>
    <message>
        <source>Cannot obtain a lock on data directory %s. Varnex Core is probably already running.</source>
        <translation>Das Datenverzeichnis %s ist belegt. Wahrscheinlich läuft Varnex Core schon.</translation>
    </message>
    <message>
        <source>Stop it first, or name another directory with -datadir.</source>
        <translation>Beenden Sie es zuerst, oder nennen Sie mit -datadir ein anderes Verzeichnis.</translation>
    </message>
    <message>
        <source>A fatal error occurred. Varnex can no longer continue safely and will quit.</source>
        <translation>Ein schwerer Fehler ist aufgetreten. Varnex kann nicht sicher weiterarbeiten und wird beendet.</translation>
    </message>
    <message>
        <source>Zapping all transactions from wallet...</source>
        <translation>Alle Transaktionen werden aus der Wallet entfernt …</translation>
    </message>
    <message>
        <source>Error loading wallet.dat: Wallet corrupted</source>
        <translation>Fehler beim Laden von wallet.dat: Die Wallet ist beschädigt</translation>
    </message>
    <message>
        <source>Warning: the notes on your transactions could not be kept.</source>
        <translation>Warnung: Die Notizen zu Ihren Transaktionen konnten nicht erhalten werden.</translation>
    </message>
    <message>
        <source>Loading wallet...</source>
        <translation>Wallet wird geladen …</translation>
    </message>
    <message>
        <source>Warning: %u keys are missing in wallet.dat, and the coins that were paid to them. Transactions or address book entries might be missing, too.</source>
        <translation>Warnung: In wallet.dat fehlen %u Schlüssel und damit die Münzen, die an sie gezahlt wurden. Auch Transaktionen oder Einträge des Adressbuchs können fehlen.</translation>
    </message>
    <message>
        <source>Warning: error reading wallet.dat! All keys read correctly, but transaction data or address book entries might be missing or incorrect.</source>
        <translation>Warnung: Fehler beim Lesen von wallet.dat! Alle Schlüssel sind da, aber Transaktionen oder Einträge des Adressbuchs können fehlen oder falsch sein.</translation>
    </message>
    <message>
        <source>Error loading wallet.dat: Wallet corrupted.</source>
        <translation>Fehler beim Laden von wallet.dat: Die Wallet ist beschädigt.</translation>
    </message>
    <message>
        <source>Error loading wallet.dat: Wallet requires newer version of Varnex Core</source>
        <translation>Fehler beim Laden von wallet.dat: Die Wallet braucht eine neuere Version von Varnex Core</translation>
    </message>
    <message>
        <source>Wallet needed to be rewritten: restart Varnex Core to complete</source>
        <translation>Die Wallet musste neu geschrieben werden: Starten Sie Varnex Core noch einmal</translation>
    </message>
    <message>
        <source>Error loading wallet.dat</source>
        <translation>Fehler beim Laden von wallet.dat</translation>
    </message>
    <message>
        <source>Cannot downgrade wallet</source>
        <translation>Die Wallet kann keine ältere Version bekommen</translation>
    </message>
    <message>
        <source>Cannot write default address</source>
        <translation>Die Standardadresse kann nicht gespeichert werden</translation>
    </message>
    <message>
        <source>Rescanning...</source>
        <translation>Blöcke werden durchsucht …</translation>
    </message>
    <message>
        <source>Warning: the wallet could not read all blocks. Transactions might be missing.</source>
        <translation>Warnung: Die Wallet konnte nicht alle Blöcke lesen. Transaktionen können fehlen.</translation>
    </message>
    <message>
        <source>Wallet %s resides outside data directory %s</source>
        <translation>Die Wallet %s liegt nicht im Datenverzeichnis %s</translation>
    </message>
    <message>
        <source>Invalid amount for -mintxfee=&lt;amount&gt;: &apos;%s&apos;</source>
        <translation>Ungültiger Betrag für -mintxfee=&lt;Betrag&gt;: „%s“</translation>
    </message>
    <message>
        <source>Invalid amount for -paytxfee=&lt;amount&gt;: &apos;%s&apos;</source>
        <translation>Ungültiger Betrag für -paytxfee=&lt;Betrag&gt;: „%s“</translation>
    </message>
    <message>
        <source>Warning: -paytxfee is set very high! This is the transaction fee you will pay if you send a transaction.</source>
        <translation>Warnung: -paytxfee ist sehr hoch! Diese Gebühr zahlen Sie für jede Überweisung.</translation>
    </message>
    <message>
        <source>Invalid amount for -paytxfee=&lt;amount&gt;: &apos;%s&apos; (must be at least %s)</source>
        <translation>Ungültiger Betrag für -paytxfee=&lt;Betrag&gt;: „%s“ (mindestens %s)</translation>
    </message>
    <message>
        <source>Invalid amount for -maxtxfee=&lt;amount&gt;: &apos;%s&apos;</source>
        <translation>Ungültiger Betrag für -maxtxfee=&lt;Betrag&gt;: „%s“</translation>
    </message>
    <message>
        <source>Warning: -maxtxfee is set very high! Fees this large could be paid on a single transaction.</source>
        <translation>Warnung: -maxtxfee ist sehr hoch! So viel könnte eine einzige Überweisung kosten.</translation>
    </message>
    <message>
        <source>Invalid amount for -maxtxfee=&lt;amount&gt;: &apos;%s&apos; (must be at least the minrelay fee of %s to prevent stuck transactions)</source>
        <translation>Ungültiger Betrag für -maxtxfee=&lt;Betrag&gt;: „%s“ (mindestens %s, sonst gibt niemand die Transaktionen weiter)</translation>
    </message>
    <message>
        <source>Invalid amount for -reservebalance=&lt;amount&gt;</source>
        <translation>Ungültiger Betrag für -reservebalance=&lt;Betrag&gt;</translation>
    </message>
    <message>
        <source>Error: A fatal internal error occured, see debug.log for details</source>
        <translation>Fehler: Ein schwerer innerer Fehler ist aufgetreten. Näheres steht in debug.log</translation>
    </message>
    <message>
        <source>Could not parse -rpcbind value %s as network address</source>
        <translation>-rpcbind=%s ist keine Netzwerkadresse</translation>
    </message>
    <message>
        <source>An error occurred while setting up the RPC address %s port %u for listening: %s</source>
        <translation>An der RPC-Adresse %s, Port %u, kann nicht auf Verbindungen gewartet werden: %s</translation>
    </message>
    <message>
        <source>Choose another port with -rpcport.</source>
        <translation>Wählen Sie mit -rpcport einen anderen Port.</translation>
    </message>
    <message>
        <source>Warning: This version is obsolete, upgrade required!</source>
        <translation>Warnung: Diese Version ist veraltet. Bitte aktualisieren Sie!</translation>
    </message>
    <message>
        <source>Error reading from database, shutting down.</source>
        <translation>Fehler beim Lesen der Datenbank. Varnex wird beendet.</translation>
    </message>
    <message>
        <source>Warning: The network does not appear to fully agree! Some miners appear to be experiencing issues.</source>
        <translation>Warnung: Das Netzwerk scheint sich nicht einig zu sein! Manche Miner scheinen Probleme zu haben.</translation>
    </message>
    <message>
        <source>Warning: We do not appear to fully agree with our peers! You may need to upgrade, or other nodes may need to upgrade.</source>
        <translation>Warnung: Dieser Knoten scheint mit den anderen nicht einig zu sein! Vielleicht müssen Sie aktualisieren oder die anderen.</translation>
    </message>
    <message>
        <source>A database is damaged. Start once with -reindex to rebuild it.</source>
        <translation>Eine Datenbank ist beschädigt. Starten Sie einmal mit -reindex, um sie neu aufzubauen.</translation>
    </message>
    <message>
        <source>Error: Disk space is low! Make room in %s</source>
        <translation>Fehler: Der Speicherplatz ist knapp! Schaffen Sie Platz in %s</translation>
    </message>
    <message>
        <source>Insufficient funds.</source>
        <translation>Nicht genug Guthaben.</translation>
    </message>
    <message>
        <source>Unable to locate enough funds for this transaction that are not equal 25000 VRX.</source>
        <translation>Für diese Überweisung gibt es nicht genug Münzen, wenn die zu 25000 VRX ausgenommen sind.</translation>
    </message>
    <message>
        <source>QuickTX requires inputs with at least 6 confirmations, you might need to wait a few minutes and try again.</source>
        <translation>QuickTX braucht Münzen mit mindestens 6 Bestätigungen. Versuchen Sie es in einigen Minuten noch einmal.</translation>
    </message>
    <message>
        <source>Other coins are held by payments that are in no block yet. If these never will be, start once with -zapwallettxes=1.</source>
        <translation>Andere Münzen stecken in Zahlungen, die noch in keinem Block sind. Wird das nie geschehen, starten Sie einmal mit -zapwallettxes=1.</translation>
    </message>
    <message>
        <source>Transaction amounts must be positive</source>
        <translation>Beträge müssen größer als null sein</translation>
    </message>
    <message>
        <source>Transaction too large</source>
        <translation>Die Transaktion ist zu groß</translation>
    </message>
    <message>
        <source>Transaction amount too small</source>
        <translation>Der Betrag ist zu klein</translation>
    </message>
    <message>
        <source>Keypool ran out, please call keypoolrefill first</source>
        <translation>Der Schlüsselvorrat ist leer. Rufen Sie zuerst keypoolrefill auf</translation>
    </message>
    <message>
        <source>Signing transaction failed</source>
        <translation>Die Transaktion kann nicht signiert werden</translation>
    </message>
    <message>
        <source>Transaction too large for fee policy</source>
        <translation>Die Transaktion ist zu groß für die erlaubte Gebühr</translation>
    </message>
    <message>
        <source>The payment has been sent before</source>
        <translation>Diese Zahlung wurde schon gesendet</translation>
    </message>
    <message>
        <source>One of the coins is being staked at this moment: please try again</source>
        <translation>Eine der Münzen wird gerade als Stake verwendet. Versuchen Sie es noch einmal</translation>
    </message>
    <message>
        <source>The payment cannot be written to the wallet: the disk may be full</source>
        <translation>Die Zahlung kann nicht in der Wallet gespeichert werden: Vielleicht ist der Datenträger voll</translation>
    </message>
    <message>
        <source>Some of the coins in your wallet may be spent already, such as if you used a copy of wallet.dat and coins were spent in the copy but not marked as spent here</source>
        <translation>Vielleicht sind manche Münzen der Wallet schon ausgegeben, etwa mit einer Kopie von wallet.dat, wovon diese Wallet nichts weiß</translation>
    </message>
    <message>
        <source>The payment is sent, but the disk may have failed to store it. Look after the disk before you start again.</source>
        <translation>Die Zahlung ist gesendet, aber vielleicht nicht gespeichert. Prüfen Sie den Datenträger, bevor Sie wieder starten.</translation>
    </message>
    <message>
        <source>Loading wallet... (%3.2f %%)</source>
        <translation>Wallet wird geladen … (%3.2f %%)</translation>
    </message>
    <message>
        <source>The newest backup is %s.</source>
        <translation>Die neueste Sicherung ist %s.</translation>
    </message>
    <message>
        <source>The newest backup of the wallet that was lost is %s.</source>
        <translation>Die neueste Sicherung der verlorenen Wallet ist %s.</translation>
    </message>
    <message>
        <source>The keys of these addresses are damaged in the wallet&apos;s file. What was paid to them can only be spent with a backup of the wallet. Use them no more:</source>
        <translation>Die Schlüssel dieser Adressen sind in der Datei der Wallet beschädigt. Was an sie gezahlt wurde, kann nur mit einer Sicherung der Wallet ausgegeben werden. Verwenden Sie sie nicht mehr:</translation>
    </message>
    <message>
        <source>The wallet is encrypted, but its old file could not be replaced: it may still hold keys in the clear.</source>
        <translation>Die Wallet ist verschlüsselt, aber ihre alte Datei konnte nicht ersetzt werden: Vielleicht stehen darin noch Schlüssel im Klartext.</translation>
    </message>
    <message>
        <source>Older copies of the wallet, also those in the folder &quot;backups&quot;, still hold its keys in the clear. Delete them once you have a new backup.</source>
        <translation>Ältere Kopien der Wallet, auch die im Ordner „backups“, enthalten ihre Schlüssel noch im Klartext. Löschen Sie sie, sobald Sie eine neue Sicherung haben.</translation>
    </message>
    <message>
        <source>The wallet %s is a link to %s, which is missing. Perhaps its disk is not mounted.</source>
        <translation>Die Wallet %s verweist auf %s, was fehlt. Vielleicht ist der Datenträger nicht eingehängt.</translation>
    </message>
    <message>
        <source>The wallet %s cannot be opened: %s</source>
        <translation>Die Wallet %s kann nicht geöffnet werden: %s</translation>
    </message>
    <message>
        <source>The wallet %s is in use by another program.</source>
        <translation>Ein anderes Programm benutzt die Wallet %s.</translation>
    </message>
    <message>
        <source>Verifying wallet...</source>
        <translation>Wallet wird geprüft …</translation>
    </message>
    <message>
        <source>Error initializing wallet database environment %s!</source>
        <translation>Fehler beim Einrichten der Wallet-Datenbank %s!</translation>
    </message>
    <message>
        <source>Warning: %s is missing, so a new wallet begins. It has none of your old coins.</source>
        <translation>Warnung: %s fehlt, also beginnt eine neue Wallet. Sie enthält keine Ihrer alten Münzen.</translation>
    </message>
    <message>
        <source>wallet.dat corrupt, salvage failed.</source>
        <translation>wallet.dat ist beschädigt und konnte nicht gerettet werden.</translation>
    </message>
    <message>
        <source>Warning: wallet.dat corrupt, data salvaged! Original wallet.dat saved as %s; if your balance or transactions are incorrect you should restore from a backup.</source>
        <translation>Warnung: wallet.dat war beschädigt, die Daten wurden gerettet! Die alte Datei heißt jetzt %s. Stimmen Guthaben oder Transaktionen nicht, verwenden Sie eine Sicherung.</translation>
    </message>
    <message>
        <source>Loading budget cache...</source>
        <translation>Budgets werden geladen …</translation>
    </message>
    <message>
        <source>Loading community cache...</source>
        <translation>Abstimmungen werden geladen …</translation>
    </message>
    <message>
        <source>Loading masternode payment cache...</source>
        <translation>Zahlungen an Masternodes werden geladen …</translation>
    </message>
</context>
</TS>
