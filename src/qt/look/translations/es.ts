<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es" sourcelanguage="en">
<context>
    <name>AddressBookPage</name>
    <message>
        <source>Right-click to edit address or label</source>
        <translation>Haga clic con el botón derecho para editar la dirección o la etiqueta</translation>
    </message>
    <message>
        <source>Create a new address</source>
        <translation>Crear una dirección nueva</translation>
    </message>
    <message>
        <source>&amp;New</source>
        <translation>&amp;Nueva</translation>
    </message>
    <message>
        <source>Copy the currently selected address to the system clipboard</source>
        <translation>Copiar la dirección seleccionada al portapapeles</translation>
    </message>
    <message>
        <source>&amp;Copy</source>
        <translation>&amp;Copiar</translation>
    </message>
    <message>
        <source>Delete the currently selected address from the list</source>
        <translation>Eliminar de la lista la dirección seleccionada</translation>
    </message>
    <message>
        <source>&amp;Delete</source>
        <translation>E&amp;liminar</translation>
    </message>
    <message>
        <source>Export the data in the current tab to a file</source>
        <translation>Exportar los datos de esta pestaña a un archivo</translation>
    </message>
    <message>
        <source>&amp;Export</source>
        <translation>E&amp;xportar</translation>
    </message>
    <message>
        <source>C&amp;lose</source>
        <translation>Ce&amp;rrar</translation>
    </message>
    <message>
        <source>These are your VRX addresses for sending payments. Always check the amount and the receiving address before sending coins.</source>
        <translation>Estas son las direcciones VRX a las que paga. Compruebe siempre el importe y la dirección del destinatario antes de enviar monedas.</translation>
    </message>
    <message>
        <source>These are your VRX addresses for receiving payments. It is recommended to use a new receiving address for each transaction.</source>
        <translation>Estas son sus direcciones VRX para recibir pagos. Se recomienda usar una nueva para cada transacción.</translation>
    </message>
    <message>
        <source>Sending addresses</source>
        <translation>Direcciones de envío</translation>
    </message>
    <message>
        <source>Receiving addresses</source>
        <translation>Direcciones de recepción</translation>
    </message>
    <message>
        <source>Choose the address to send coins to</source>
        <translation>Elija la dirección a la que enviar monedas</translation>
    </message>
    <message>
        <source>Choose the address to receive coins with</source>
        <translation>Elija la dirección en la que recibir monedas</translation>
    </message>
    <message>
        <source>C&amp;hoose</source>
        <translation>Ele&amp;gir</translation>
    </message>
    <message>
        <source>&amp;Copy Address</source>
        <translation>&amp;Copiar la dirección</translation>
    </message>
    <message>
        <source>Copy &amp;Label</source>
        <translation>Copiar la e&amp;tiqueta</translation>
    </message>
    <message>
        <source>&amp;Edit</source>
        <translation>&amp;Editar</translation>
    </message>
    <message>
        <source>Export Address List</source>
        <translation>Exportar la lista de direcciones</translation>
    </message>
    <message>
        <source>Comma separated file (*.csv)</source>
        <translation>Archivo separado por comas (*.csv)</translation>
    </message>
    <message>
        <source>Exporting Failed</source>
        <translation>Error al exportar</translation>
    </message>
    <message>
        <source>There was an error trying to save the address list to %1. Please try again.</source>
        <translation>No se pudo guardar la lista de direcciones en %1. Inténtelo de nuevo.</translation>
    </message>
</context>
<context>
    <name>AddressTableModel</name>
    <message>
        <source>(no label)</source>
        <translation>(sin etiqueta)</translation>
    </message>
    <message>
        <source>Label</source>
        <translation>Etiqueta</translation>
    </message>
    <message>
        <source>Address</source>
        <translation>Dirección</translation>
    </message>
</context>
<context>
    <name>AskPassphraseDialog</name>
    <message>
        <source>Enter passphrase</source>
        <translation>Frase de contraseña</translation>
    </message>
    <message>
        <source>New passphrase</source>
        <translation>Nueva frase de contraseña</translation>
    </message>
    <message>
        <source>Repeat new passphrase</source>
        <translation>Repita la nueva frase de contraseña</translation>
    </message>
    <message>
        <source>Serves to disable the trivial sendmoney when OS account compromised. Provides no real security.</source>
        <translation>Impide los envíos más sencillos si alguien accede a su cuenta de usuario. No ofrece verdadera seguridad.</translation>
    </message>
    <message>
        <source>For staking only</source>
        <translation>Solo para hacer staking</translation>
    </message>
    <message>
        <source>Encrypt wallet</source>
        <translation>Cifrar el monedero</translation>
    </message>
    <message>
        <source>Enter the new passphrase to the wallet.&lt;br/&gt;Please use a passphrase of &lt;b&gt;ten or more random characters&lt;/b&gt;, or &lt;b&gt;eight or more words&lt;/b&gt;.</source>
        <translation>Escriba la nueva frase de contraseña del monedero.&lt;br/&gt;Use &lt;b&gt;diez o más caracteres al azar&lt;/b&gt;, u &lt;b&gt;ocho o más palabras&lt;/b&gt;.</translation>
    </message>
    <message>
        <source>Unlock wallet</source>
        <translation>Desbloquear el monedero</translation>
    </message>
    <message>
        <source>This operation needs your wallet passphrase to unlock the wallet.</source>
        <translation>Esta operación necesita su frase de contraseña para desbloquear el monedero.</translation>
    </message>
    <message>
        <source>Change passphrase</source>
        <translation>Cambiar la frase de contraseña</translation>
    </message>
    <message>
        <source>Enter the old and new passphrase to the wallet.</source>
        <translation>Escriba la frase de contraseña antigua y la nueva del monedero.</translation>
    </message>
    <message>
        <source>Wallet encryption failed</source>
        <translation>No se pudo cifrar el monedero</translation>
    </message>
    <message>
        <source>The supplied passphrases do not match.</source>
        <translation>Las frases de contraseña no coinciden.</translation>
    </message>
    <message>
        <source>Warning: If you encrypt your wallet and lose your passphrase, you will &lt;b&gt;LOSE ALL OF YOUR VRX&lt;/b&gt;!</source>
        <translation>Aviso: si cifra su monedero y pierde la frase de contraseña, ¡&lt;b&gt;PERDERÁ TODOS SUS VRX&lt;/b&gt;!</translation>
    </message>
    <message>
        <source>Are you sure you wish to encrypt your wallet?</source>
        <translation>¿Seguro que quiere cifrar su monedero?</translation>
    </message>
    <message>
        <source>Confirm wallet encryption</source>
        <translation>Confirmar el cifrado</translation>
    </message>
    <message>
        <source>Wallet encryption failed due to an internal error. Your wallet was not encrypted.</source>
        <translation>Se produjo un error interno. Su monedero no se ha cifrado.</translation>
    </message>
    <message>
        <source>Varnex will close now to finish the encryption process. Remember that encrypting your wallet cannot fully protect your VRXs from being stolen by malware infecting your computer.</source>
        <translation>Varnex se cerrará ahora para terminar el cifrado. Cifrar el monedero no protege del todo sus VRX frente a programas maliciosos en su equipo.</translation>
    </message>
    <message>
        <source>Wallet encrypted</source>
        <translation>Monedero cifrado</translation>
    </message>
    <message>
        <source>Wallet unlock failed</source>
        <translation>No se pudo desbloquear el monedero</translation>
    </message>
    <message>
        <source>The passphrase entered for the wallet decryption was incorrect.</source>
        <translation>La frase de contraseña no es correcta.</translation>
    </message>
    <message>
        <source>Wallet passphrase was successfully changed.</source>
        <translation>La frase de contraseña del monedero se ha cambiado.</translation>
    </message>
    <message>
        <source>Warning: The Caps Lock key is on!</source>
        <translation>Aviso: ¡las mayúsculas están bloqueadas!</translation>
    </message>
</context>
<context>
    <name>Bip38ToolDialog</name>
    <message>
        <source>BIP 38 Tool</source>
        <translation>Herramienta BIP 38</translation>
    </message>
    <message>
        <source>&amp;BIP 38 Encrypt</source>
        <translation>Cifrar con &amp;BIP 38</translation>
    </message>
    <message>
        <source>Enter a VRX Address that you would like to encrypt using BIP 38. Enter a passphrase in the middle box. Press encrypt to compute the encrypted private key.</source>
        <translation>Escriba la dirección VRX cuya clave quiere cifrar según BIP 38 y, en el campo central, una frase de contraseña. El botón de abajo calcula entonces la clave privada cifrada.</translation>
    </message>
    <message>
        <source>Address:</source>
        <translation>Dirección:</translation>
    </message>
    <message>
        <source>The VRX address to encrypt</source>
        <translation>La dirección VRX cuya clave se va a cifrar</translation>
    </message>
    <message>
        <source>Choose previously used address</source>
        <translation>Elegir una dirección ya usada</translation>
    </message>
    <message>
        <source>Paste address from clipboard</source>
        <translation>Pegar la dirección del portapapeles</translation>
    </message>
    <message>
        <source>Passphrase: </source>
        <translation>Contraseña: </translation>
    </message>
    <message>
        <source>Encrypted Key:</source>
        <translation>Clave cifrada:</translation>
    </message>
    <message>
        <source>Encrypt the private key for this VRX address</source>
        <translation>Cifrar la clave privada de esta dirección VRX</translation>
    </message>
    <message>
        <source>Encrypt &amp;Key</source>
        <translation>&amp;Cifrar la clave</translation>
    </message>
    <message>
        <source>Reset all fields</source>
        <translation>Vaciar todos los campos</translation>
    </message>
    <message>
        <source>C&amp;lear All</source>
        <translation>Vaciar &amp;todo</translation>
    </message>
    <message>
        <source>BIP 38 &amp;Decrypt</source>
        <translation>&amp;Descifrar BIP 38</translation>
    </message>
    <message>
        <source>Enter the BIP 38 encrypted private key. Enter the passphrase in the middle box. Click Decrypt Key to compute the private key. After the key is decrypted, clicking &apos;Import Address&apos; will add this private key to the wallet.</source>
        <translation>Escriba la clave privada cifrada según BIP 38 y, en el campo central, la frase de contraseña. «Descifrar la clave» calcula la clave privada. «Importar dirección» la añade después al monedero.</translation>
    </message>
    <message>
        <source>The encrypted private key</source>
        <translation>La clave privada cifrada</translation>
    </message>
    <message>
        <source>Decrypt the entered key using the passphrase</source>
        <translation>Descifrar la clave escrita con la frase de contraseña</translation>
    </message>
    <message>
        <source>Decrypt &amp;Key</source>
        <translation>Descifrar la c&amp;lave</translation>
    </message>
    <message>
        <source>Decrypted Key:</source>
        <translation>Clave descifrada:</translation>
    </message>
    <message>
        <source>Import Address</source>
        <translation>Importar dirección</translation>
    </message>
    <message>
        <source>Click &quot;Decrypt Key&quot; to compute key</source>
        <translation>«Descifrar la clave» calcula la clave</translation>
    </message>
    <message>
        <source>The entered passphrase is invalid. </source>
        <translation>La frase de contraseña no es válida. </translation>
    </message>
    <message>
        <source>%1 is not valid</source>
        <translation>%1 no está permitido</translation>
    </message>
    <message>
        <source>Allowed: 0-9,a-z,A-Z,</source>
        <translation>Permitidos: 0-9,a-z,A-Z,</translation>
    </message>
    <message>
        <source>The entered address is invalid.</source>
        <translation>La dirección no es válida.</translation>
    </message>
    <message>
        <source>Please check the address and try again.</source>
        <translation>Compruebe la dirección e inténtelo de nuevo.</translation>
    </message>
    <message>
        <source>The entered address does not refer to a key.</source>
        <translation>Esta dirección no corresponde a una clave.</translation>
    </message>
    <message>
        <source>Wallet unlock was cancelled.</source>
        <translation>El monedero no se ha desbloqueado.</translation>
    </message>
    <message>
        <source>Private key for the entered address is not available.</source>
        <translation>La clave privada de esta dirección no está disponible.</translation>
    </message>
    <message>
        <source>Failed to decrypt.</source>
        <translation>No se pudo descifrar.</translation>
    </message>
    <message>
        <source>Please check the key and passphrase and try again.</source>
        <translation>Compruebe la clave y la frase de contraseña e inténtelo de nuevo.</translation>
    </message>
    <message>
        <source>Data Not Valid.</source>
        <translation>Los datos no son válidos.</translation>
    </message>
    <message>
        <source>Please try again.</source>
        <translation>Inténtelo de nuevo.</translation>
    </message>
    <message>
        <source>Please wait while key is imported</source>
        <translation>Espere mientras se importa la clave</translation>
    </message>
    <message>
        <source>Successfully Added Private Key To Wallet</source>
        <translation>La clave privada ya está en el monedero</translation>
    </message>
    <message>
        <source>Key Already Held By Wallet</source>
        <translation>El monedero ya tiene esta clave</translation>
    </message>
    <message>
        <source>Error Adding Key To Wallet</source>
        <translation>No se pudo añadir la clave al monedero</translation>
    </message>
    <message>
        <source>The key is in the wallet, but some of its transactions may be missing. The next start looks for them again.</source>
        <translation>La clave está en el monedero, pero pueden faltar algunas de sus transacciones. El próximo inicio las buscará de nuevo.</translation>
    </message>
</context>
<context>
    <name>BlockExplorer</name>
    <message>
        <source>Blockchain Explorer</source>
        <translation>Explorador de bloques</translation>
    </message>
    <message>
        <source>Back</source>
        <translation>Atrás</translation>
    </message>
    <message>
        <source>Forward</source>
        <translation>Adelante</translation>
    </message>
    <message>
        <source>Address / Block / Transaction</source>
        <translation>Dirección / Bloque / Transacción</translation>
    </message>
    <message>
        <source>Search</source>
        <translation>Buscar</translation>
    </message>
    <message>
        <source>Not all transactions will be shown. To view all transactions you need to set txindex=1 in the configuration file (varnex.conf).</source>
        <translation>No se mostrarán todas las transacciones. Para verlas todas, ponga txindex=1 en el archivo de configuración (varnex.conf).</translation>
    </message>
    <message>
        <source>Block</source>
        <translation>Bloque</translation>
    </message>
    <message>
        <source>This block is not on the disk.</source>
        <translation>Este bloque no está en el disco.</translation>
    </message>
    <message>
        <source>Hash</source>
        <translation>Hash</translation>
    </message>
    <message>
        <source>From</source>
        <translation>De</translation>
    </message>
    <message>
        <source>Amount</source>
        <translation>Importe</translation>
    </message>
    <message>
        <source>To</source>
        <translation>A</translation>
    </message>
    <message>
        <source>Height</source>
        <translation>Altura</translation>
    </message>
    <message>
        <source>Size</source>
        <translation>Tamaño</translation>
    </message>
    <message>
        <source>Number of Transactions</source>
        <translation>Número de transacciones</translation>
    </message>
    <message>
        <source>Value Out</source>
        <translation>Importe de salida</translation>
    </message>
    <message>
        <source>Fees</source>
        <translation>Comisiones</translation>
    </message>
    <message>
        <source>Generated</source>
        <translation>Generada</translation>
    </message>
    <message>
        <source>Timestamp</source>
        <translation>Fecha y hora</translation>
    </message>
    <message>
        <source>Difficulty</source>
        <translation>Dificultad</translation>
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
        <translation>Versión</translation>
    </message>
    <message>
        <source>Merkle Root</source>
        <translation>Raíz de Merkle</translation>
    </message>
    <message>
        <source>Transactions</source>
        <translation>Transacciones</translation>
    </message>
    <message>
        <source>Taken from</source>
        <translation>Tomado de</translation>
    </message>
    <message>
        <source>Address</source>
        <translation>Dirección</translation>
    </message>
    <message>
        <source>unknown</source>
        <translation>desconocido</translation>
    </message>
    <message>
        <source>Redeemed in</source>
        <translation>Gastado en</translation>
    </message>
    <message>
        <source>In Block</source>
        <translation>En el bloque</translation>
    </message>
    <message>
        <source>Input</source>
        <translation>Entrada</translation>
    </message>
    <message>
        <source>Output</source>
        <translation>Salida</translation>
    </message>
    <message>
        <source>Transaction</source>
        <translation>Transacción</translation>
    </message>
    <message>
        <source>Inputs</source>
        <translation>Entradas</translation>
    </message>
    <message>
        <source>Outputs</source>
        <translation>Salidas</translation>
    </message>
    <message>
        <source>Date</source>
        <translation>Fecha</translation>
    </message>
    <message>
        <source>Delta</source>
        <translation>Variación</translation>
    </message>
    <message>
        <source>Balance</source>
        <translation>Saldo</translation>
    </message>
    <message>
        <source>Transactions to/from</source>
        <translation>Transacciones a/desde</translation>
    </message>
    <message>
        <source>Non-standard script</source>
        <translation>Script no estándar</translation>
    </message>
</context>
<context>
    <name>ClientModel</name>
    <message>
        <source>Total: %1 (IPv4: %2 / IPv6: %3 / Tor: %4 / Unknown: %5)</source>
        <translation>Total: %1 (IPv4: %2 / IPv6: %3 / Tor: %4 / Desconocido: %5)</translation>
    </message>
    <message>
        <source>Network Alert</source>
        <translation>Alerta de la red</translation>
    </message>
</context>
<context>
    <name>CoinControlDialog</name>
    <message>
        <source>Coin Selection</source>
        <translation>Selección de monedas</translation>
    </message>
    <message>
        <source>Quantity:</source>
        <translation>Cantidad:</translation>
    </message>
    <message>
        <source>Bytes:</source>
        <translation>Bytes:</translation>
    </message>
    <message>
        <source>Priority:</source>
        <translation>Prioridad:</translation>
    </message>
    <message>
        <source>medium</source>
        <translation>media</translation>
    </message>
    <message>
        <source>Amount:</source>
        <translation>Importe:</translation>
    </message>
    <message>
        <source>Fee:</source>
        <translation>Comisión:</translation>
    </message>
    <message>
        <source>After Fee:</source>
        <translation>Tras comisión:</translation>
    </message>
    <message>
        <source>Change:</source>
        <translation>Cambio:</translation>
    </message>
    <message>
        <source>Dust:</source>
        <translation>Polvo:</translation>
    </message>
    <message>
        <source>no</source>
        <translation>no</translation>
    </message>
    <message>
        <source>(un)select all</source>
        <translation>(Des)marcar todas</translation>
    </message>
    <message>
        <source>toggle lock state</source>
        <translation>Invertir bloqueos</translation>
    </message>
    <message>
        <source>Tree mode</source>
        <translation>Por dirección</translation>
    </message>
    <message>
        <source>List mode</source>
        <translation>En lista</translation>
    </message>
    <message>
        <source>Amount</source>
        <translation>Importe</translation>
    </message>
    <message>
        <source>Received with label</source>
        <translation>Recibido con</translation>
    </message>
    <message>
        <source>Received with address</source>
        <translation>Recibido en la dirección</translation>
    </message>
    <message>
        <source>Type</source>
        <translation>Tipo</translation>
    </message>
    <message>
        <source>Date</source>
        <translation>Fecha</translation>
    </message>
    <message>
        <source>Confirmations</source>
        <translation>Confirmaciones</translation>
    </message>
    <message>
        <source>Confirmed</source>
        <translation>Confirmada</translation>
    </message>
    <message>
        <source>Priority</source>
        <translation>Prioridad</translation>
    </message>
    <message>
        <source>(%1 locked)</source>
        <translation>(%1 bloqueadas)</translation>
    </message>
    <message>
        <source>Please switch to &quot;List mode&quot; to use this function.</source>
        <translation>Esto solo es posible en la vista «En lista».</translation>
    </message>
    <message>
        <source>Copy address</source>
        <translation>Copiar dirección</translation>
    </message>
    <message>
        <source>Copy label</source>
        <translation>Copiar etiqueta</translation>
    </message>
    <message>
        <source>Copy amount</source>
        <translation>Copiar el importe</translation>
    </message>
    <message>
        <source>Copy transaction ID</source>
        <translation>Copiar ID de transacción</translation>
    </message>
    <message>
        <source>Lock unspent</source>
        <translation>Bloquear</translation>
    </message>
    <message>
        <source>Unlock unspent</source>
        <translation>Desbloquear</translation>
    </message>
    <message>
        <source>(no label)</source>
        <translation>(sin etiqueta)</translation>
    </message>
    <message>
        <source>(change)</source>
        <translation>(cambio)</translation>
    </message>
    <message>
        <source>change from %1 (%2)</source>
        <translation>cambio de %1 (%2)</translation>
    </message>
    <message>
        <source>highest</source>
        <translation>máxima</translation>
    </message>
    <message>
        <source>higher</source>
        <translation>muy alta</translation>
    </message>
    <message>
        <source>high</source>
        <translation>alta</translation>
    </message>
    <message>
        <source>medium-high</source>
        <translation>media-alta</translation>
    </message>
    <message>
        <source>low-medium</source>
        <translation>media-baja</translation>
    </message>
    <message>
        <source>low</source>
        <translation>baja</translation>
    </message>
    <message>
        <source>lower</source>
        <translation>muy baja</translation>
    </message>
    <message>
        <source>lowest</source>
        <translation>mínima</translation>
    </message>
    <message>
        <source>none</source>
        <translation>ninguna</translation>
    </message>
    <message>
        <source>This means a fee of at least %1 per kB is required.</source>
        <translation>Entonces hace falta una comisión de al menos %1 por kB.</translation>
    </message>
    <message>
        <source>This label turns red, if the transaction size is greater than 1000 bytes.</source>
        <translation>Se pone en rojo si la transacción ocupa más de 1000 bytes.</translation>
    </message>
    <message>
        <source>Can vary +/- 1 byte per input.</source>
        <translation>Puede variar en 1 byte por entrada.</translation>
    </message>
    <message>
        <source>Transactions with higher priority are more likely to get included into a block.</source>
        <translation>Las transacciones con mayor prioridad entran antes en un bloque.</translation>
    </message>
    <message>
        <source>This label turns red, if the priority is smaller than &quot;medium&quot;.</source>
        <translation>Se pone en rojo si la prioridad es menor que «media».</translation>
    </message>
    <message>
        <source>This label turns red, if any recipient receives an amount smaller than %1.</source>
        <translation>Se pone en rojo si algún destinatario recibe menos de %1.</translation>
    </message>
    <message>
        <source>Can vary +/- %1 uvrx per input.</source>
        <translation>Puede variar en %1 uVRX por entrada.</translation>
    </message>
    <message>
        <source>yes</source>
        <translation>sí</translation>
    </message>
    <message>
        <source>Copy quantity</source>
        <translation>Copiar la cantidad</translation>
    </message>
    <message>
        <source>Copy fee</source>
        <translation>Copiar la comisión</translation>
    </message>
    <message>
        <source>Copy after fee</source>
        <translation>Copiar el importe tras la comisión</translation>
    </message>
    <message>
        <source>Copy bytes</source>
        <translation>Copiar los bytes</translation>
    </message>
    <message>
        <source>Copy priority</source>
        <translation>Copiar la prioridad</translation>
    </message>
    <message>
        <source>Copy dust</source>
        <translation>Copiar el polvo</translation>
    </message>
    <message>
        <source>Copy change</source>
        <translation>Copiar el cambio</translation>
    </message>
</context>
<context>
    <name>EditAddressDialog</name>
    <message>
        <source>&amp;Label</source>
        <translation>E&amp;tiqueta</translation>
    </message>
    <message>
        <source>The label associated with this address list entry</source>
        <translation>La etiqueta de esta dirección</translation>
    </message>
    <message>
        <source>&amp;Address</source>
        <translation>&amp;Dirección</translation>
    </message>
    <message>
        <source>The address associated with this address list entry. This can only be modified for sending addresses.</source>
        <translation>La dirección de esta entrada. Solo se pueden modificar las direcciones de envío.</translation>
    </message>
    <message>
        <source>New receiving address</source>
        <translation>Nueva dirección de recepción</translation>
    </message>
    <message>
        <source>New sending address</source>
        <translation>Nueva dirección de envío</translation>
    </message>
    <message>
        <source>Edit receiving address</source>
        <translation>Editar la dirección de recepción</translation>
    </message>
    <message>
        <source>Edit sending address</source>
        <translation>Editar la dirección de envío</translation>
    </message>
    <message>
        <source>The entered address &quot;%1&quot; is not a valid VRX address.</source>
        <translation>«%1» no es una dirección VRX válida.</translation>
    </message>
    <message>
        <source>The entered address &quot;%1&quot; is already in the address book.</source>
        <translation>La dirección «%1» ya está en la libreta de direcciones.</translation>
    </message>
    <message>
        <source>Could not unlock wallet.</source>
        <translation>No se pudo desbloquear el monedero.</translation>
    </message>
    <message>
        <source>New key generation failed.</source>
        <translation>No se pudo generar una clave nueva.</translation>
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
        <translation>versión</translation>
    </message>
    <message>
        <source>(%1-bit)</source>
        <translation>(%1 bits)</translation>
    </message>
    <message>
        <source>About Varnex Core</source>
        <translation>Acerca de Varnex Core</translation>
    </message>
    <message>
        <source>Command-line options</source>
        <translation>Opciones de la línea de órdenes</translation>
    </message>
    <message>
        <source>Usage:</source>
        <translation>Uso:</translation>
    </message>
    <message>
        <source>command-line options</source>
        <translation>opciones de la línea de órdenes</translation>
    </message>
</context>
<context>
    <name>Intro</name>
    <message>
        <source>Welcome</source>
        <translation>Bienvenida</translation>
    </message>
    <message>
        <source>Welcome to Varnex Core.</source>
        <translation>Le damos la bienvenida a Varnex Core.</translation>
    </message>
    <message>
        <source>As this is the first time the program is launched, you can choose where Varnex Core will store its data.</source>
        <translation>Es la primera vez que se inicia el programa. Puede elegir dónde guardará Varnex Core sus datos.</translation>
    </message>
    <message>
        <source>Varnex Core will download and store a copy of the Varnex block chain. At least %1GB of data will be stored in this directory, and it will grow over time. The wallet will also be stored in this directory.</source>
        <translation>Varnex Core descargará y guardará una copia de la cadena de bloques de Varnex. En esta carpeta se guardarán al menos %1 GB de datos, que crecerán con el tiempo. El monedero también se guardará en ella.</translation>
    </message>
    <message>
        <source>Use the default data directory</source>
        <translation>Usar la carpeta predeterminada</translation>
    </message>
    <message>
        <source>Use a custom data directory:</source>
        <translation>Usar otra carpeta:</translation>
    </message>
    <message>
        <source>Choose data directory</source>
        <translation>Elegir la carpeta de datos</translation>
    </message>
    <message>
        <source>Error: Specified data directory &quot;%1&quot; cannot be created.</source>
        <translation>Error: no se puede crear la carpeta de datos «%1».</translation>
    </message>
    <message>
        <source>Varnex Core</source>
        <translation>Varnex Core</translation>
    </message>
    <message>
        <source>A new data directory will be created.</source>
        <translation>Se creará una nueva carpeta de datos.</translation>
    </message>
    <message>
        <source>Directory already exists. Add %1 if you intend to create a new directory here.</source>
        <translation>La carpeta ya existe. Añada %1 si quiere crear una nueva aquí.</translation>
    </message>
    <message>
        <source>name</source>
        <translation>nombre</translation>
    </message>
    <message>
        <source>Path already exists, and is not a directory.</source>
        <translation>La ruta ya existe y no es una carpeta.</translation>
    </message>
    <message>
        <source>Cannot create data directory here.</source>
        <translation>No se puede crear una carpeta de datos aquí.</translation>
    </message>
    <message>
        <source>Error</source>
        <translation>Error</translation>
    </message>
    <message>
        <source>%1 GB of free space available</source>
        <translation>%1 GB de espacio libre disponible</translation>
    </message>
    <message>
        <source>(of %1 GB needed)</source>
        <translation>(de %1 GB necesarios)</translation>
    </message>
</context>
<context>
    <name>MasternodeList</name>
    <message>
        <source>My Masternodes</source>
        <translation>Mis masternodes</translation>
    </message>
    <message>
        <source>Note: Status of your masternodes in local wallet can potentially be slightly incorrect.&lt;br /&gt;Always wait for wallet to sync additional data and then double check from another node&lt;br /&gt;if your node should be running but you still see &quot;MISSING&quot; in &quot;Status&quot; field.</source>
        <translation>Nota: el estado de sus masternodes que se ve aquí puede ser algo inexacto.&lt;br /&gt;Espere siempre a que el monedero tenga todos los datos y compruebe luego desde otro nodo&lt;br /&gt;si su masternode debería funcionar pero sigue viendo «MISSING» en «Estado».</translation>
    </message>
    <message>
        <source>Alias</source>
        <translation>Alias</translation>
    </message>
    <message>
        <source>Address</source>
        <translation>Dirección</translation>
    </message>
    <message>
        <source>Protocol</source>
        <translation>Protocolo</translation>
    </message>
    <message>
        <source>Status</source>
        <translation>Estado</translation>
    </message>
    <message>
        <source>Active</source>
        <translation>Activo</translation>
    </message>
    <message>
        <source>Last Seen (UTC)</source>
        <translation>Visto por última vez (UTC)</translation>
    </message>
    <message>
        <source>Pubkey</source>
        <translation>Clave pública</translation>
    </message>
    <message>
        <source>Start a&amp;lias</source>
        <translation>Iniciar a&amp;lias</translation>
    </message>
    <message>
        <source>Start &amp;all</source>
        <translation>Iniciar &amp;todos</translation>
    </message>
    <message>
        <source>Start &amp;MISSING</source>
        <translation>Iniciar los que &amp;faltan</translation>
    </message>
    <message>
        <source>&amp;Update status</source>
        <translation>Actualiza&amp;r</translation>
    </message>
    <message>
        <source>Status will be updated automatically in (sec):</source>
        <translation>Próxima actualización en (s):</translation>
    </message>
    <message>
        <source>All Masternodes</source>
        <translation>Todos los masternodes</translation>
    </message>
    <message>
        <source>Filter List:</source>
        <translation>Filtrar la lista:</translation>
    </message>
    <message>
        <source>Filter masternode list</source>
        <translation>Filtrar la lista de masternodes</translation>
    </message>
    <message>
        <source>Node Count:</source>
        <translation>Número:</translation>
    </message>
    <message>
        <source>Failed to start %1. Error: %2</source>
        <translation>No se pudo iniciar %1. Error: %2</translation>
    </message>
    <message>
        <source>Please wait... %1</source>
        <translation>Espere… %1</translation>
    </message>
    <message>
        <source>Updating...</source>
        <translation>Actualizando…</translation>
    </message>
    <message>
        <source>Start alias</source>
        <translation>Iniciar alias</translation>
    </message>
    <message>
        <source>Confirm masternode start</source>
        <translation>Confirmar el inicio del masternode</translation>
    </message>
    <message>
        <source>Are you sure you want to start masternode %1?</source>
        <translation>¿Seguro que quiere iniciar el masternode %1?</translation>
    </message>
    <message>
        <source>Confirm all masternodes start</source>
        <translation>Confirmar el inicio de todos los masternodes</translation>
    </message>
    <message>
        <source>Are you sure you want to start ALL masternodes?</source>
        <translation>¿Seguro que quiere iniciar TODOS los masternodes?</translation>
    </message>
    <message>
        <source>Command is not available right now</source>
        <translation>La orden no está disponible ahora mismo</translation>
    </message>
    <message>
        <source>You can&apos;t use this command until masternode list is synced</source>
        <translation>Esta orden no se puede usar hasta que la lista de masternodes esté sincronizada</translation>
    </message>
    <message>
        <source>Confirm missing masternodes start</source>
        <translation>Confirmar el inicio de los masternodes que faltan</translation>
    </message>
    <message>
        <source>Are you sure you want to start MISSING masternodes?</source>
        <translation>¿Seguro que quiere iniciar los masternodes que FALTAN?</translation>
    </message>
    <message>
        <source>Successfully started masternode.</source>
        <translation>El masternode se ha iniciado.</translation>
    </message>
    <message>
        <source>Failed to start masternode.&lt;br&gt;Error: %1</source>
        <translation>No se pudo iniciar el masternode.&lt;br&gt;Error: %1</translation>
    </message>
    <message>
        <source>Alias: %1</source>
        <translation>Alias: %1</translation>
    </message>
    <message>
        <source>Successfully started %1 masternodes, failed to start %2, total %3</source>
        <translation>%1 masternodes iniciados, %2 fallidos, %3 en total</translation>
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
        <translation>Monedero</translation>
    </message>
    <message>
        <source>&amp;File</source>
        <translation>&amp;Archivo</translation>
    </message>
    <message>
        <source>E&amp;xit</source>
        <translation>&amp;Salir</translation>
    </message>
    <message>
        <source>Node</source>
        <translation>Nodo</translation>
    </message>
    <message>
        <source>&amp;Transactions</source>
        <translation>&amp;Transacciones</translation>
    </message>
    <message>
        <source>Browse transaction history</source>
        <translation>Ver el historial de transacciones</translation>
    </message>
    <message>
        <source>&amp;Backup Wallet...</source>
        <translation>&amp;Copia de seguridad del monedero…</translation>
    </message>
    <message>
        <source>Backup wallet to another location</source>
        <translation>Guardar una copia del monedero en otro lugar</translation>
    </message>
    <message>
        <source>&amp;Lock Wallet</source>
        <translation>&amp;Bloquear el monedero</translation>
    </message>
    <message>
        <source>&amp;Options...</source>
        <translation>&amp;Opciones…</translation>
    </message>
    <message>
        <source>Modify configuration options for Varnex</source>
        <translation>Modificar las opciones de Varnex</translation>
    </message>
    <message>
        <source>Open Wallet &amp;Configuration File</source>
        <translation>Abrir el archivo de &amp;configuración</translation>
    </message>
    <message>
        <source>Open configuration file</source>
        <translation>Abrir el archivo de configuración</translation>
    </message>
    <message>
        <source>Open &amp;Masternode Configuration File</source>
        <translation>Abrir la configuración de &amp;masternodes</translation>
    </message>
    <message>
        <source>Open Masternode configuration file</source>
        <translation>Abrir el archivo de configuración de masternodes</translation>
    </message>
    <message>
        <source>Show Automatic &amp;Backups</source>
        <translation>Mostrar las &amp;copias automáticas</translation>
    </message>
    <message>
        <source>Show automatically created wallet backups</source>
        <translation>Mostrar las copias de seguridad automáticas del monedero</translation>
    </message>
    <message>
        <source>&amp;Command-line options</source>
        <translation>Opciones de la &amp;línea de órdenes</translation>
    </message>
    <message>
        <source>Show the Varnex Core help message to get a list with possible Varnex command-line options</source>
        <translation>Mostrar la ayuda de Varnex Core con la lista de opciones de la línea de órdenes</translation>
    </message>
    <message>
        <source>&amp;About Varnex Core</source>
        <translation>&amp;Acerca de Varnex Core</translation>
    </message>
    <message>
        <source>Show information about Varnex Core</source>
        <translation>Mostrar información sobre Varnex Core</translation>
    </message>
    <message>
        <source>About &amp;Qt</source>
        <translation>Acerca de &amp;Qt</translation>
    </message>
    <message>
        <source>Show information about Qt</source>
        <translation>Mostrar información sobre Qt</translation>
    </message>
    <message>
        <source>&amp;Show / Hide</source>
        <translation>&amp;Mostrar / Ocultar</translation>
    </message>
    <message>
        <source>Show or hide the main Window</source>
        <translation>Mostrar u ocultar la ventana principal</translation>
    </message>
    <message>
        <source>Quit application</source>
        <translation>Salir de la aplicación</translation>
    </message>
    <message>
        <source>&amp;Settings</source>
        <translation>&amp;Configuración</translation>
    </message>
    <message>
        <source>&amp;Tools</source>
        <translation>&amp;Herramientas</translation>
    </message>
    <message>
        <source>&amp;Help</source>
        <translation>Ay&amp;uda</translation>
    </message>
    <message>
        <source>Tabs toolbar</source>
        <translation>Barra de pestañas</translation>
    </message>
    <message>
        <source>Varnex Core client</source>
        <translation>Cliente Varnex Core</translation>
    </message>
    <message>
        <source>&amp;Overview</source>
        <translation>&amp;Resumen</translation>
    </message>
    <message>
        <source>Show general overview of wallet</source>
        <translation>Mostrar un resumen del monedero</translation>
    </message>
    <message>
        <source>&amp;Send</source>
        <translation>&amp;Enviar</translation>
    </message>
    <message>
        <source>Send coins to a VRX address</source>
        <translation>Enviar monedas a una dirección VRX</translation>
    </message>
    <message>
        <source>&amp;Receive</source>
        <translation>&amp;Recibir</translation>
    </message>
    <message>
        <source>Request payments (generates QR codes and varnex: URIs)</source>
        <translation>Solicitar pagos (genera códigos QR y URI varnex:)</translation>
    </message>
    <message>
        <source>&amp;Sending addresses...</source>
        <translation>Direcciones de &amp;envío…</translation>
    </message>
    <message>
        <source>Show the list of used sending addresses and labels</source>
        <translation>Mostrar la lista de direcciones de envío y sus etiquetas</translation>
    </message>
    <message>
        <source>&amp;Receiving addresses...</source>
        <translation>Direcciones de &amp;recepción…</translation>
    </message>
    <message>
        <source>Show the list of used receiving addresses and labels</source>
        <translation>Mostrar la lista de direcciones de recepción y sus etiquetas</translation>
    </message>
    <message>
        <source>&amp;Encrypt Wallet...</source>
        <translation>&amp;Cifrar el monedero…</translation>
    </message>
    <message>
        <source>Encrypt the private keys that belong to your wallet</source>
        <translation>Cifrar las claves privadas de su monedero</translation>
    </message>
    <message>
        <source>&amp;Change Passphrase...</source>
        <translation>Cambiar la &amp;frase de contraseña…</translation>
    </message>
    <message>
        <source>Change the passphrase used for wallet encryption</source>
        <translation>Cambiar la frase de contraseña con la que está cifrado el monedero</translation>
    </message>
    <message>
        <source>&amp;Unlock Wallet...</source>
        <translation>&amp;Desbloquear el monedero…</translation>
    </message>
    <message>
        <source>Unlock wallet</source>
        <translation>Desbloquear el monedero</translation>
    </message>
    <message>
        <source>&amp;Masternodes</source>
        <translation>&amp;Masternodes</translation>
    </message>
    <message>
        <source>Browse masternodes</source>
        <translation>Ver los masternodes</translation>
    </message>
    <message>
        <source>&amp;Information</source>
        <translation>&amp;Información</translation>
    </message>
    <message>
        <source>Show diagnostic information</source>
        <translation>Mostrar información de diagnóstico</translation>
    </message>
    <message>
        <source>&amp;Debug console</source>
        <translation>&amp;Consola</translation>
    </message>
    <message>
        <source>Open debugging console</source>
        <translation>Abrir la consola de depuración</translation>
    </message>
    <message>
        <source>&amp;Network Monitor</source>
        <translation>Monitor de &amp;red</translation>
    </message>
    <message>
        <source>Show network monitor</source>
        <translation>Mostrar el monitor de red</translation>
    </message>
    <message>
        <source>&amp;Peers list</source>
        <translation>Lista de &amp;pares</translation>
    </message>
    <message>
        <source>Show peers info</source>
        <translation>Mostrar información de los pares</translation>
    </message>
    <message>
        <source>Wallet &amp;Repair</source>
        <translation>Reparación del mone&amp;dero</translation>
    </message>
    <message>
        <source>Show wallet repair options</source>
        <translation>Mostrar las opciones de reparación del monedero</translation>
    </message>
    <message>
        <source>&amp;Blockchain explorer</source>
        <translation>&amp;Explorador de bloques</translation>
    </message>
    <message>
        <source>Block explorer window</source>
        <translation>Ventana del explorador de bloques</translation>
    </message>
    <message>
        <source>Sign &amp;message...</source>
        <translation>Firmar un &amp;mensaje…</translation>
    </message>
    <message>
        <source>Sign messages with your VRX addresses to prove you own them</source>
        <translation>Firmar mensajes con sus direcciones VRX para demostrar que son suyas</translation>
    </message>
    <message>
        <source>&amp;Verify message...</source>
        <translation>&amp;Verificar un mensaje…</translation>
    </message>
    <message>
        <source>Verify messages to ensure they were signed with specified VRX addresses</source>
        <translation>Comprobar que los mensajes se firmaron con las direcciones VRX indicadas</translation>
    </message>
    <message>
        <source>&amp;MultiSend</source>
        <translation>&amp;MultiSend</translation>
    </message>
    <message>
        <source>MultiSend Settings</source>
        <translation>Configuración de MultiSend</translation>
    </message>
    <message>
        <source>&amp;BIP38 tool</source>
        <translation>Herramienta &amp;BIP38</translation>
    </message>
    <message>
        <source>Encrypt and decrypt private keys using a passphrase</source>
        <translation>Cifrar y descifrar claves privadas con una frase de contraseña</translation>
    </message>
    <message>
        <source>&amp;Multisignature creation...</source>
        <translation>Crear una dirección &amp;multifirma…</translation>
    </message>
    <message>
        <source>Create a new multisignature address and add it to this wallet</source>
        <translation>Crear una dirección multifirma y añadirla a este monedero</translation>
    </message>
    <message>
        <source>&amp;Multisignature spending...</source>
        <translation>Pagar desde una dirección &amp;multifirma…</translation>
    </message>
    <message>
        <source>Spend from a multisignature address</source>
        <translation>Pagar desde una dirección multifirma</translation>
    </message>
    <message>
        <source>&amp;Multisignature signing...</source>
        <translation>Firmar un pago &amp;multifirma…</translation>
    </message>
    <message>
        <source>Sign with a multisignature address</source>
        <translation>Firmar un pago de una dirección multifirma</translation>
    </message>
    <message>
        <source>Open &amp;URI...</source>
        <translation>&amp;Abrir un URI…</translation>
    </message>
    <message>
        <source>Open a varnex: URI or payment request</source>
        <translation>Abrir un URI varnex: o una solicitud de pago</translation>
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
        <translation>MultiSend envía automáticamente hasta el 100 % de sus recompensas de participación o de masternode a otras direcciones VRX en cuanto maduran.
Para añadir: escriba el porcentaje y la dirección VRX.
Para eliminar: escriba la dirección y pulse «Eliminar».
MultiSend no funciona hasta que pulse «Activar»</translation>
    </message>
    <message>
        <source>Send For Stakes</source>
        <translation>Repartir las recompensas de participación</translation>
    </message>
    <message>
        <source>Send For Masternode Rewards</source>
        <translation>Repartir las recompensas de masternode</translation>
    </message>
    <message>
        <source>Percentage of stake to send</source>
        <translation>La parte de la recompensa que se envía</translation>
    </message>
    <message>
        <source>Percentage:</source>
        <translation>Porcentaje:</translation>
    </message>
    <message>
        <source>Enter whole numbers 1 - 100</source>
        <translation>Escriba un número entero de 1 a 100</translation>
    </message>
    <message>
        <source>Enter % to Give (1-100)</source>
        <translation>Parte en % (1-100)</translation>
    </message>
    <message>
        <source>Address to send portion of stake to</source>
        <translation>La dirección que recibe esta parte</translation>
    </message>
    <message>
        <source>Address:</source>
        <translation>Dirección:</translation>
    </message>
    <message>
        <source>Enter Address to Send to</source>
        <translation>Dirección del destinatario</translation>
    </message>
    <message>
        <source>Choose an address from the address book</source>
        <translation>Elegir una dirección de la libreta</translation>
    </message>
    <message>
        <source>Label:</source>
        <translation>Etiqueta:</translation>
    </message>
    <message>
        <source>Enter a label for this address to add it to your address book</source>
        <translation>Ponga una etiqueta a esta dirección para añadirla a la libreta</translation>
    </message>
    <message>
        <source>View MultiSend Vector</source>
        <translation>Mostrar la lista de MultiSend</translation>
    </message>
    <message>
        <source>View MultiSend</source>
        <translation>Mostrar MultiSend</translation>
    </message>
    <message>
        <source>Add to MultiSend Vector</source>
        <translation>Añadir a la lista de MultiSend</translation>
    </message>
    <message>
        <source>Add</source>
        <translation>Añadir</translation>
    </message>
    <message>
        <source>Delete Address From MultiSend Vector</source>
        <translation>Eliminar la dirección de la lista de MultiSend</translation>
    </message>
    <message>
        <source>Delete</source>
        <translation>Eliminar</translation>
    </message>
    <message>
        <source>Activate MultiSend</source>
        <translation>Activar MultiSend</translation>
    </message>
    <message>
        <source>Activate</source>
        <translation>Activar</translation>
    </message>
    <message>
        <source>Deactivate MultiSend</source>
        <translation>Desactivar MultiSend</translation>
    </message>
    <message>
        <source>Deactivate</source>
        <translation>Desactivar</translation>
    </message>
    <message>
        <source>MultiSend Active for Stakes and Masternode Rewards</source>
        <translation>MultiSend está activo para participación y masternodes</translation>
    </message>
    <message>
        <source>MultiSend Active for Stakes</source>
        <translation>MultiSend está activo para participación</translation>
    </message>
    <message>
        <source>MultiSend Active for Masternode Rewards</source>
        <translation>MultiSend está activo para masternodes</translation>
    </message>
    <message>
        <source>MultiSend Not Active</source>
        <translation>MultiSend no está activo</translation>
    </message>
    <message>
        <source>The entered address: %1 is invalid.
Please check the address and try again.</source>
        <translation>La dirección %1 no es válida.
Compruebe la dirección e inténtelo de nuevo.</translation>
    </message>
    <message>
        <source>MultiSend Vector</source>
        <translation>Lista de MultiSend</translation>
    </message>
    <message>
        <source>Please Enter 1 - 100 for percent.</source>
        <translation>Escriba un porcentaje de 1 a 100.</translation>
    </message>
    <message>
        <source>The total amount of your MultiSend vector is over 100% of your stake reward</source>
        <translation>El total superaría el 100 % de su recompensa</translation>
    </message>
    <message>
        <source>Failed to save the MultiSend vector to the database. Nothing has changed.</source>
        <translation>No se pudo guardar la lista de MultiSend. Nada ha cambiado.</translation>
    </message>
    <message>
        <source>Removed %1</source>
        <translation>Se ha eliminado %1</translation>
    </message>
    <message>
        <source>Could not locate address</source>
        <translation>La dirección no está en la lista</translation>
    </message>
    <message>
        <source>Unable to activate MultiSend, check MultiSend vector</source>
        <translation>No se puede activar MultiSend: la lista está vacía</translation>
    </message>
    <message>
        <source>Need to select to send on stake and/or masternode rewards</source>
        <translation>Elija qué recompensas se reparten</translation>
    </message>
    <message>
        <source>First Address Not Valid</source>
        <translation>La primera dirección no es válida</translation>
    </message>
    <message>
        <source>MultiSend activated</source>
        <translation>MultiSend se ha activado</translation>
    </message>
    <message>
        <source>MultiSend activated but writing settings to DB failed</source>
        <translation>MultiSend se ha activado, pero no se pudo guardar el ajuste</translation>
    </message>
    <message>
        <source>MultiSend deactivated</source>
        <translation>MultiSend se ha desactivado</translation>
    </message>
    <message>
        <source>MultiSend deactivated but writing settings to DB failed</source>
        <translation>MultiSend se ha desactivado, pero no se pudo guardar el ajuste</translation>
    </message>
</context>
<context>
    <name>MultisigDialog</name>
    <message>
        <source>Multisignature Address Interactions</source>
        <translation>Direcciones multifirma</translation>
    </message>
    <message>
        <source>Create MultiSignature &amp;Address</source>
        <translation>Crear una &amp;dirección</translation>
    </message>
    <message>
        <source>How many people must sign to verify a transaction</source>
        <translation>Cuántas personas deben firmar una transacción</translation>
    </message>
    <message>
        <source>Enter the minimum number of signatures required to sign transactions</source>
        <translation>Número mínimo de firmas que necesita una transacción</translation>
    </message>
    <message>
        <source>Address Label:</source>
        <translation>Etiqueta:</translation>
    </message>
    <message>
        <source>Add another address that could sign to verify a transaction from the multisig address.</source>
        <translation>Añadir otra dirección que pueda firmar las transacciones de la dirección multifirma.</translation>
    </message>
    <message>
        <source>Add Address / &amp;Key</source>
        <translation>Añadir una dirección o c&amp;lave</translation>
    </message>
    <message>
        <source>Local addresses or public keys that can sign:</source>
        <translation>Direcciones propias o claves públicas que pueden firmar:</translation>
    </message>
    <message>
        <source>Create a new multisig address</source>
        <translation>Crear la nueva dirección multifirma</translation>
    </message>
    <message>
        <source>C&amp;reate</source>
        <translation>C&amp;rear</translation>
    </message>
    <message>
        <source>Status:</source>
        <translation>Estado:</translation>
    </message>
    <message>
        <source>Use below to quickly import an address by its redeem. Don&apos;t forget to add a label before clicking import!
Keep in mind, the wallet will rescan the blockchain to find transactions containing the new address.
Please be patient after clicking import.</source>
        <translation>Importe aquí una dirección cuyo script haya recibido. ¡Póngale antes una etiqueta más arriba!
El monedero relee después la cadena de bloques para encontrar las transacciones de la nueva dirección.
Tenga entonces un poco de paciencia.</translation>
    </message>
    <message>
        <source>&amp;Import Redeem</source>
        <translation>&amp;Importar el script</translation>
    </message>
    <message>
        <source>&amp;Create MultiSignature Tx</source>
        <translation>Crear un &amp;pago</translation>
    </message>
    <message>
        <source>Inputs:</source>
        <translation>Entradas:</translation>
    </message>
    <message>
        <source>Coin Control</source>
        <translation>Elegir monedas</translation>
    </message>
    <message>
        <source>Quantity Selected:</source>
        <translation>Cantidad elegida:</translation>
    </message>
    <message>
        <source>Amount:</source>
        <translation>Importe:</translation>
    </message>
    <message>
        <source>Add an input to fund the outputs</source>
        <translation>Añadir una entrada con la que pagar</translation>
    </message>
    <message>
        <source>Add a Raw Input</source>
        <translation>Escribir una entrada</translation>
    </message>
    <message>
        <source>Address / Amount:</source>
        <translation>Dirección / Importe:</translation>
    </message>
    <message>
        <source>Add destinations to send VRX to</source>
        <translation>Añadir destinatarios que reciban VRX</translation>
    </message>
    <message>
        <source>Add &amp;Destination</source>
        <translation>Añadir un des&amp;tinatario</translation>
    </message>
    <message>
        <source>Create a transaction object using the given inputs to the given outputs</source>
        <translation>Crear una transacción de estas entradas a estos destinatarios</translation>
    </message>
    <message>
        <source>Cr&amp;eate</source>
        <translation>Cr&amp;ear</translation>
    </message>
    <message>
        <source>&amp;Sign MultiSignature Tx</source>
        <translation>&amp;Firmar un pago</translation>
    </message>
    <message>
        <source>Transaction Hex:</source>
        <translation>Transacción (hex):</translation>
    </message>
    <message>
        <source>Sign the transaction from this wallet or from provided private keys</source>
        <translation>Firmar la transacción con este monedero o con las claves privadas de abajo</translation>
    </message>
    <message>
        <source>S&amp;ign</source>
        <translation>F&amp;irmar</translation>
    </message>
    <message>
        <source>&lt;html&gt;&lt;head/&gt;&lt;body&gt;&lt;p&gt;DISABLED until transaction has been signed enough times.&lt;/p&gt;&lt;/body&gt;&lt;/html&gt;</source>
        <translation>&lt;html&gt;&lt;head/&gt;&lt;body&gt;&lt;p&gt;DESACTIVADO hasta que haya bastantes firmas.&lt;/p&gt;&lt;/body&gt;&lt;/html&gt;</translation>
    </message>
    <message>
        <source>Co&amp;mmit</source>
        <translation>En&amp;viar</translation>
    </message>
    <message>
        <source>Add private keys to sign the transaction with</source>
        <translation>Añadir claves privadas con las que firmar la transacción</translation>
    </message>
    <message>
        <source>Add Private &amp;Key</source>
        <translation>Añadir una &amp;clave privada</translation>
    </message>
    <message>
        <source>Sign with only private keys (Not Recommened)</source>
        <translation>Firmar solo con claves privadas (no recomendado)</translation>
    </message>
    <message>
        <source>Address / Key %1:</source>
        <translation>Dirección / Clave %1:</translation>
    </message>
    <message>
        <source>%1. Tx Hash: </source>
        <translation>%1. ID de transacción: </translation>
    </message>
    <message>
        <source>%1. Address: </source>
        <translation>%1. Dirección: </translation>
    </message>
    <message>
        <source>Key %1: </source>
        <translation>Clave %1: </translation>
    </message>
    <message>
        <source>Maximum possible addresses reached. (15)</source>
        <translation>Se ha alcanzado el máximo de direcciones. (15)</translation>
    </message>
    <message>
        <source>Choose one of your addresses</source>
        <translation>Elegir una de sus direcciones</translation>
    </message>
    <message>
        <source>Paste from the clipboard</source>
        <translation>Pegar del portapapeles</translation>
    </message>
    <message>
        <source>Multisignature address %1 has been added to the wallet.%2
Send the redeem below for other owners to import:
%3</source>
        <translation>La dirección multifirma %1 ya está en el monedero.%2
Envíe este script a los demás propietarios para que lo importen:
%3</translation>
    </message>
    <message>
        <source>Vout Position: </source>
        <translation>Salida: </translation>
    </message>
    <message>
        <source>Amount: </source>
        <translation>Importe: </translation>
    </message>
    <message>
        <source>Invalid Tx Hash.</source>
        <translation>ID de transacción no válido.</translation>
    </message>
    <message>
        <source>Transaction has successfully created with a fee of %1.
The transaction has been automatically imported to the sign tab.
Please continue on to sign the tx from this wallet, to access the hex to send to other owners.</source>
        <translation>La transacción está creada, con una comisión de %1.
Ya se encuentra en la pestaña para firmar.
Fírmela allí con este monedero para obtener el texto que enviar a los demás propietarios.</translation>
    </message>
    <message>
        <source>Maximum (15)</source>
        <translation>Máximo (15)</translation>
    </message>
    <message>
        <source>This transaction is ready to commit. 
The commit button in now enabled.</source>
        <translation>Esta transacción tiene todas sus firmas.
Ya puede enviarla.</translation>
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
        <translation>Completa: ¡sí!
Ya puede enviar la transacción.
Entonces se publicará, y las monedas irán a sus destinatarios.
AVISO: EL ENVÍO ES DEFINITIVO Y NO SE PUEDE DESHACER.
ID de transacción:
%1
Transacción (hex):
%2</translation>
    </message>
    <message>
        <source>Complete: false.
You may now send the hex below to another owner to sign.
Keep in mind the transaction must be passed from one owner to the next for signing.
Ensure all owners have imported the redeem before trying to sign. (besides creator)
Tx Hex: %1</source>
        <translation>Completa: no.
Envíe el texto de abajo a otro propietario para que firme.
La transacción debe pasar de un propietario al siguiente.
Todos deben haber importado antes el script (menos quien creó la dirección).
Transacción (hex): %1</translation>
    </message>
    <message>
        <source>Transaction has been successfully published with transaction ID:
 %1</source>
        <translation>La transacción está publicada. Su ID es:
 %1</translation>
    </message>
    <message>
        <source>Import box empty!</source>
        <translation>¡El campo para importar está vacío!</translation>
    </message>
    <message>
        <source>This is not a whole redeem text. Please copy it again.</source>
        <translation>Este no es el script completo. Cópielo de nuevo.</translation>
    </message>
    <message>
        <source>The wallet already contains this script</source>
        <translation>El monedero ya contiene este script</translation>
    </message>
    <message>
        <source>Failure: address invalid or already exists</source>
        <translation>Error: la dirección no es válida o ya existe</translation>
    </message>
    <message>
        <source>Failure: unable to add address as watch only</source>
        <translation>Error: no se puede observar la dirección</translation>
    </message>
    <message>
        <source>The wallet cannot be written.</source>
        <translation>No se puede guardar el monedero.</translation>
    </message>
    <message>
        <source>The address is in the wallet, but some of its transactions may be missing. The next start looks for them again.</source>
        <translation>La dirección está en el monedero, pero pueden faltar algunas de sus transacciones. El próximo inicio las buscará de nuevo.</translation>
    </message>
    <message>
        <source>Coins unavailable (unconfirmed/spent)</source>
        <translation>Monedas no disponibles (sin confirmar o gastadas)</translation>
    </message>
    <message>
        <source>Not enough VRX provided as input to complete transaction (including fee).</source>
        <translation>Las entradas no bastan para la transacción y su comisión.</translation>
    </message>
    <message>
        <source>Could not find address for destination.</source>
        <translation>Una entrada no tiene dirección.</translation>
    </message>
    <message>
        <source>Some of the coins do not belong to a shared address.</source>
        <translation>Algunas de las monedas no pertenecen a una dirección compartida.</translation>
    </message>
    <message>
        <source>could not redeem</source>
        <translation>El monedero no conoce el script de la dirección</translation>
    </message>
    <message>
        <source>Could not extract destinations from redeem script.</source>
        <translation>El script de la dirección no nombra propietarios.</translation>
    </message>
    <message>
        <source>txin could not be found</source>
        <translation>No se encuentra una entrada</translation>
    </message>
    <message>
        <source>txin is unconfirmed</source>
        <translation>Una entrada aún no está confirmada</translation>
    </message>
    <message>
        <source>Invalid private key</source>
        <translation>Clave privada no válida</translation>
    </message>
    <message>
        <source>Private key outside allowed range</source>
        <translation>Clave privada fuera de los límites permitidos</translation>
    </message>
    <message>
        <source>a script without an address</source>
        <translation>un script sin dirección</translation>
    </message>
    <message>
        <source>From %1: %2</source>
        <translation>De %1: %2</translation>
    </message>
    <message>
        <source>Back to %1: %2</source>
        <translation>De vuelta a %1: %2</translation>
    </message>
    <message>
        <source>To %1: %2</source>
        <translation>A %1: %2</translation>
    </message>
    <message>
        <source>Fee: %1</source>
        <translation>Comisión: %1</translation>
    </message>
    <message>
        <source>Address mismatch! Inputs must originate from the same multisignature address.</source>
        <translation>¡Direcciones distintas! Todas las entradas deben venir de la misma dirección multifirma.</translation>
    </message>
    <message>
        <source>Not enough VRX provided to cover fee</source>
        <translation>Las entradas no cubren la comisión</translation>
    </message>
    <message>
        <source>Failed to decode transaction hex!</source>
        <translation>¡La transacción es ilegible!</translation>
    </message>
    <message>
        <source>No node would accept this transaction.</source>
        <translation>Ningún nodo aceptaría esta transacción.</translation>
    </message>
    <message>
        <source>There is no key here that could sign this transaction.</source>
        <translation>Aquí no hay ninguna clave que pueda firmar esta transacción.</translation>
    </message>
    <message>
        <source>Error: Your wallet is locked. Please enter the wallet passphrase first.</source>
        <translation>Error: su monedero está bloqueado. Introduzca primero la frase de contraseña.</translation>
    </message>
    <message>
        <source>The other owners can spend its money without you.</source>
        <translation>Los demás propietarios pueden gastar el dinero de esta dirección sin usted.</translation>
    </message>
    <message>
        <source>Transaction too large</source>
        <translation>La transacción es demasiado grande</translation>
    </message>
</context>
<context>
    <name>OpenURIDialog</name>
    <message>
        <source>Open URI</source>
        <translation>Abrir un URI</translation>
    </message>
    <message>
        <source>Open payment request from URI or file</source>
        <translation>Abrir una solicitud de pago desde un URI o un archivo</translation>
    </message>
    <message>
        <source>URI:</source>
        <translation>URI:</translation>
    </message>
    <message>
        <source>Select payment request file</source>
        <translation>Elegir el archivo de una solicitud de pago</translation>
    </message>
    <message>
        <source>Select payment request file to open</source>
        <translation>Elegir la solicitud de pago que se va a abrir</translation>
    </message>
</context>
<context>
    <name>OptionsDialog</name>
    <message>
        <source>Options</source>
        <translation>Opciones</translation>
    </message>
    <message>
        <source>&amp;Main</source>
        <translation>&amp;General</translation>
    </message>
    <message>
        <source>Automatically start Varnex after logging in to the system.</source>
        <translation>Iniciar Varnex automáticamente después de iniciar la sesión.</translation>
    </message>
    <message>
        <source>&amp;Start Varnex on system login</source>
        <translation>I&amp;niciar Varnex al empezar la sesión</translation>
    </message>
    <message>
        <source>Size of da&amp;tabase cache</source>
        <translation>Caché de la &amp;base de datos</translation>
    </message>
    <message>
        <source>MB</source>
        <translation>MB</translation>
    </message>
    <message>
        <source>Number of script &amp;verification threads</source>
        <translation>&amp;Hilos para verificar scripts</translation>
    </message>
    <message>
        <source>(0 = auto, &lt;0 = leave that many cores free)</source>
        <translation>(0 = automático, &lt;0 = dejar libres tantos núcleos)</translation>
    </message>
    <message>
        <source>W&amp;allet</source>
        <translation>&amp;Monedero</translation>
    </message>
    <message>
        <source>Stake split &amp;threshold:</source>
        <translation>&amp;Umbral para dividir participaciones:</translation>
    </message>
    <message>
        <source>Expert</source>
        <translation>Experto</translation>
    </message>
    <message>
        <source>Whether to show coin control features or not.</source>
        <translation>Si se muestra el control de monedas.</translation>
    </message>
    <message>
        <source>Enable coin contro&amp;l features</source>
        <translation>Activar el contro&amp;l de monedas</translation>
    </message>
    <message>
        <source>Show additional tab listing all your masternodes in first sub-tab&lt;br/&gt;and all masternodes on the network in second sub-tab.</source>
        <translation>Mostrar una pestaña más con sus masternodes&lt;br/&gt;y, después, todos los de la red.</translation>
    </message>
    <message>
        <source>Show Masternodes Ta&amp;b</source>
        <translation>Mostrar la pestaña de masterno&amp;des</translation>
    </message>
    <message>
        <source>If you disable the spending of unconfirmed change, the change from a transaction&lt;br/&gt;cannot be used until that transaction has at least one confirmation.&lt;br/&gt;This also affects how your balance is computed.</source>
        <translation>Sin esta opción, el cambio de una transacción no se puede usar&lt;br/&gt;hasta que esta tenga al menos una confirmación.&lt;br/&gt;También afecta al cálculo de su saldo.</translation>
    </message>
    <message>
        <source>&amp;Spend unconfirmed change</source>
        <translation>Gastar el cambio &amp;no confirmado</translation>
    </message>
    <message>
        <source>&amp;Network</source>
        <translation>&amp;Red</translation>
    </message>
    <message>
        <source>Automatically open the Varnex client port on the router. This only works when your router supports UPnP and it is enabled.</source>
        <translation>Abrir automáticamente el puerto de Varnex en el router. Solo funciona si su router admite UPnP y está activado.</translation>
    </message>
    <message>
        <source>Map port using &amp;UPnP</source>
        <translation>Redirigir el puerto con &amp;UPnP</translation>
    </message>
    <message>
        <source>Accept connections from outside</source>
        <translation>Aceptar conexiones del exterior</translation>
    </message>
    <message>
        <source>Allow incomin&amp;g connections</source>
        <translation>Permitir conexiones e&amp;ntrantes</translation>
    </message>
    <message>
        <source>Connect to the Varnex network through a SOCKS5 proxy.</source>
        <translation>Conectar con la red Varnex a través de un proxy SOCKS5.</translation>
    </message>
    <message>
        <source>Connect through SOCKS5 pro&amp;xy (default proxy):</source>
        <translation>Conectar a través de un pro&amp;xy SOCKS5 (predeterminado):</translation>
    </message>
    <message>
        <source>Proxy &amp;IP:</source>
        <translation>&amp;IP del proxy:</translation>
    </message>
    <message>
        <source>IP address of the proxy (e.g. IPv4: 127.0.0.1 / IPv6: ::1)</source>
        <translation>Dirección IP del proxy (p. ej. IPv4: 127.0.0.1 / IPv6: ::1)</translation>
    </message>
    <message>
        <source>&amp;Port:</source>
        <translation>&amp;Puerto:</translation>
    </message>
    <message>
        <source>Port of the proxy (e.g. 9050)</source>
        <translation>Puerto del proxy (p. ej. 9050)</translation>
    </message>
    <message>
        <source>Incoming connections do not go through the proxy. Others may see your IP address.</source>
        <translation>Las conexiones entrantes no pasan por el proxy. Otros pueden ver su dirección IP.</translation>
    </message>
    <message>
        <source>&amp;Window</source>
        <translation>&amp;Ventana</translation>
    </message>
    <message>
        <source>Show only a tray icon after minimizing the window.</source>
        <translation>Mostrar solo un icono en la bandeja después de minimizar la ventana.</translation>
    </message>
    <message>
        <source>Minimize to the &amp;tray instead of the taskbar</source>
        <translation>Minimizar en la &amp;bandeja en vez de en la barra de tareas</translation>
    </message>
    <message>
        <source>Minimize instead of exit the application when the window is closed. When this option is enabled, the application will be closed only after selecting Quit in the menu.</source>
        <translation>Minimizar la aplicación en vez de salir cuando se cierra la ventana. Solo terminará al elegir «Salir» en el menú.</translation>
    </message>
    <message>
        <source>M&amp;inimize on close</source>
        <translation>M&amp;inimizar al cerrar</translation>
    </message>
    <message>
        <source>&amp;Display</source>
        <translation>Pantall&amp;a</translation>
    </message>
    <message>
        <source>User Interface &amp;language:</source>
        <translation>&amp;Idioma de la interfaz:</translation>
    </message>
    <message>
        <source>The user interface language can be set here. This setting will take effect after restarting Varnex.</source>
        <translation>Aquí se elige el idioma de la interfaz. Tendrá efecto después de reiniciar Varnex.</translation>
    </message>
    <message>
        <source>&amp;Unit to show amounts in:</source>
        <translation>&amp;Unidad de los importes:</translation>
    </message>
    <message>
        <source>Choose the default subdivision unit to show in the interface and when sending coins.</source>
        <translation>La unidad en la que se muestran los importes y en la que se envían monedas.</translation>
    </message>
    <message>
        <source>Decimal digi&amp;ts</source>
        <translation>Cifras &amp;decimales</translation>
    </message>
    <message>
        <source>Hide empty balances</source>
        <translation>Ocultar los saldos vacíos</translation>
    </message>
    <message>
        <source>&amp;Hide empty balances</source>
        <translation>&amp;Ocultar los saldos vacíos</translation>
    </message>
    <message>
        <source>Third party URLs (e.g. a block explorer) that appear in the transactions tab as context menu items. %s in the URL is replaced by transaction hash. Multiple URLs are separated by vertical bar |.</source>
        <translation>URL de terceros (p. ej. un explorador de bloques) que aparecen en el menú contextual de las transacciones. %s se sustituye por el identificador de la transacción. Varias URL se separan con una barra vertical |.</translation>
    </message>
    <message>
        <source>Third &amp;party transaction URLs</source>
        <translation>URL de transacciones de &amp;terceros</translation>
    </message>
    <message>
        <source>Active command-line options that override above options:</source>
        <translation>Opciones activas de la línea de órdenes que prevalecen sobre las anteriores:</translation>
    </message>
    <message>
        <source>Reset all client options to default.</source>
        <translation>Restablecer los valores predeterminados de todas las opciones.</translation>
    </message>
    <message>
        <source>&amp;Reset Options</source>
        <translation>Re&amp;stablecer</translation>
    </message>
    <message>
        <source>&amp;OK</source>
        <translation>Ac&amp;eptar</translation>
    </message>
    <message>
        <source>&amp;Cancel</source>
        <translation>&amp;Cancelar</translation>
    </message>
    <message>
        <source>default</source>
        <translation>predeterminado</translation>
    </message>
    <message>
        <source>none</source>
        <translation>ninguna</translation>
    </message>
    <message>
        <source>Client restart required to activate changes.</source>
        <translation>Es necesario reiniciar para aplicar los cambios.</translation>
    </message>
    <message>
        <source>The supplied proxy address is invalid.</source>
        <translation>La dirección del proxy no es válida.</translation>
    </message>
    <message>
        <source>The supplied proxy port is invalid.</source>
        <translation>El puerto del proxy no es válido.</translation>
    </message>
    <message>
        <source>The supplied proxy settings are invalid.</source>
        <translation>Este proxy no se puede usar.</translation>
    </message>
    <message>
        <source>This change would require a client restart.</source>
        <translation>Este cambio requiere reiniciar.</translation>
    </message>
    <message>
        <source>Client will be shutdown, do you want to proceed?</source>
        <translation>El programa se cerrará. ¿Quiere continuar?</translation>
    </message>
    <message>
        <source>Confirm options reset</source>
        <translation>¿Restablecer las opciones?</translation>
    </message>
    <message>
        <source>The start at login could not be changed.</source>
        <translation>No se ha podido cambiar el inicio al empezar la sesión.</translation>
    </message>
</context>
<context>
    <name>OverviewPage</name>
    <message>
        <source>OVERVIEW</source>
        <translation>RESUMEN</translation>
    </message>
    <message>
        <source>Balance</source>
        <translation>Saldo</translation>
    </message>
    <message>
        <source>The displayed information may be out of date. Your wallet automatically synchronizes with the Varnex network after a connection is established, but this process has not completed yet.</source>
        <translation>Puede que la información mostrada no esté al día. El monedero se sincroniza por sí mismo con la red Varnex en cuanto hay conexión, pero aún no ha terminado.</translation>
    </message>
    <message>
        <source>(out of sync)</source>
        <translation>(sin sincronizar)</translation>
    </message>
    <message>
        <source>Spendable:</source>
        <translation>Gastable:</translation>
    </message>
    <message>
        <source>Watch-only:</source>
        <translation>Solo observado:</translation>
    </message>
    <message>
        <source>Available</source>
        <translation>Disponible</translation>
    </message>
    <message>
        <source>Your current spendable balance</source>
        <translation>Lo que puede gastar ahora</translation>
    </message>
    <message>
        <source>Your current balance in watch-only addresses</source>
        <translation>Saldo de las direcciones observadas</translation>
    </message>
    <message>
        <source>Pending</source>
        <translation>Pendiente</translation>
    </message>
    <message>
        <source>Total of transactions that have yet to be confirmed, and do not yet count toward the spendable balance</source>
        <translation>Total de las transacciones aún sin confirmar, que todavía no se pueden gastar</translation>
    </message>
    <message>
        <source>Unconfirmed transactions to watch-only addresses</source>
        <translation>Transacciones sin confirmar a direcciones observadas</translation>
    </message>
    <message>
        <source>Immature</source>
        <translation>Inmaduro</translation>
    </message>
    <message>
        <source>Staked or masternode rewards that has not yet matured</source>
        <translation>Recompensas que todavía no se pueden gastar</translation>
    </message>
    <message>
        <source>Staked or masternode rewards in watch-only addresses that has not yet matured</source>
        <translation>Recompensas de direcciones observadas que todavía no se pueden gastar</translation>
    </message>
    <message>
        <source>Locked VRX or Masternode collaterals.</source>
        <translation>VRX bloqueados o garantías de masternodes.</translation>
    </message>
    <message>
        <source>Locked:</source>
        <translation>Bloqueado:</translation>
    </message>
    <message>
        <source>Current locked balance in watch-only addresses</source>
        <translation>Saldo bloqueado de las direcciones observadas</translation>
    </message>
    <message>
        <source>Total</source>
        <translation>Total</translation>
    </message>
    <message>
        <source>Your current total balance</source>
        <translation>Su saldo total</translation>
    </message>
    <message>
        <source>Current total balance in watch-only addresses</source>
        <translation>Saldo total de las direcciones observadas</translation>
    </message>
    <message>
        <source>Recent transactions</source>
        <translation>Últimas transacciones</translation>
    </message>
</context>
<context>
    <name>PaymentServer</name>
    <message>
        <source>Payment request rejected</source>
        <translation>Solicitud de pago rechazada</translation>
    </message>
    <message>
        <source>Payment request error</source>
        <translation>Error en la solicitud de pago</translation>
    </message>
    <message>
        <source>Unverified payment requests to custom payment scripts are unsupported.</source>
        <translation>No se admiten solicitudes de pago sin verificar a scripts de pago personalizados.</translation>
    </message>
    <message>
        <source>The requested payment amount is more than there is.</source>
        <translation>El importe solicitado es mayor que todo lo que existe.</translation>
    </message>
    <message>
        <source>Requested payment amount of %1 is too small (considered dust).</source>
        <translation>El importe solicitado de %1 es demasiado pequeño (se considera polvo).</translation>
    </message>
    <message>
        <source>Payment request is not initialized.</source>
        <translation>La solicitud de pago no está inicializada.</translation>
    </message>
    <message>
        <source>Payment request network doesn&apos;t match client network.</source>
        <translation>La solicitud de pago no es de la red de este programa.</translation>
    </message>
    <message>
        <source>Payment request has expired.</source>
        <translation>La solicitud de pago ha caducado.</translation>
    </message>
    <message>
        <source>Cannot start varnex: click-to-pay handler</source>
        <translation>No se puede iniciar el gestor de enlaces varnex:</translation>
    </message>
    <message>
        <source>URI handling</source>
        <translation>Gestión de URI</translation>
    </message>
    <message>
        <source>URI cannot be parsed! This can be caused by an invalid VRX address or malformed URI parameters.</source>
        <translation>¡No se puede leer el URI! Puede deberse a una dirección VRX no válida o a parámetros mal formados.</translation>
    </message>
    <message>
        <source>Invalid payment address %1</source>
        <translation>Dirección de pago no válida %1</translation>
    </message>
    <message>
        <source>Payment request fetch URL is invalid: %1</source>
        <translation>La URL de la solicitud de pago no es válida: %1</translation>
    </message>
    <message>
        <source>Payment request file handling</source>
        <translation>Gestión de archivos de solicitudes de pago</translation>
    </message>
    <message>
        <source>Payment request file cannot be read! This can be caused by an invalid payment request file.</source>
        <translation>¡No se puede leer el archivo de la solicitud de pago! Puede que no sea válido.</translation>
    </message>
    <message>
        <source>Payment acknowledged</source>
        <translation>Pago confirmado</translation>
    </message>
    <message>
        <source>Refund from %1</source>
        <translation>Reembolso de %1</translation>
    </message>
    <message>
        <source>Payment request %1 is too large (%2 bytes, allowed %3 bytes).</source>
        <translation>La solicitud de pago %1 es demasiado grande (%2 bytes; se permiten %3 bytes).</translation>
    </message>
    <message>
        <source>Payment request DoS protection</source>
        <translation>Protección contra solicitudes de pago demasiado grandes</translation>
    </message>
    <message>
        <source>Error communicating with %1: %2</source>
        <translation>Error de comunicación con %1: %2</translation>
    </message>
    <message>
        <source>Network request error</source>
        <translation>Error en una petición de red</translation>
    </message>
    <message>
        <source>Payment request cannot be parsed!</source>
        <translation>¡No se puede leer la solicitud de pago!</translation>
    </message>
    <message>
        <source>Bad response from server %1</source>
        <translation>Respuesta incorrecta del servidor %1</translation>
    </message>
    <message>
        <source>Your payment was sent. Do not pay again, but ask the shop whether it has arrived.</source>
        <translation>Su pago se ha enviado. No vuelva a pagar: pregunte a la tienda si ha llegado.</translation>
    </message>
    <message>
        <source>Connection timed out</source>
        <translation>Se agotó el tiempo de espera de la conexión</translation>
    </message>
</context>
<context>
    <name>PeerTableModel</name>
    <message>
        <source>Address/Hostname</source>
        <translation>Dirección/Equipo</translation>
    </message>
    <message>
        <source>Version</source>
        <translation>Versión</translation>
    </message>
    <message>
        <source>Ping Time</source>
        <translation>Tiempo de respuesta</translation>
    </message>
</context>
<context>
    <name>QObject</name>
    <message>
        <source>Enter a VRX address (e.g. %1)</source>
        <translation>Introduzca una dirección VRX (p. ej. %1)</translation>
    </message>
    <message>
        <source>%1 d</source>
        <translation>%1 d</translation>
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
        <translation>RED</translation>
    </message>
    <message>
        <source>BLOOM</source>
        <translation>BLOOM</translation>
    </message>
    <message>
        <source>UNKNOWN</source>
        <translation>DESCONOCIDO</translation>
    </message>
    <message>
        <source>None</source>
        <translation>Ninguno</translation>
    </message>
    <message>
        <source>N/A</source>
        <translation>n/d</translation>
    </message>
    <message>
        <source>%1 ms</source>
        <translation>%1 ms</translation>
    </message>
    <message>
        <source>Amount</source>
        <translation>Importe</translation>
    </message>
    <message>
        <source>Please wait...</source>
        <translation>Espere, por favor…</translation>
    </message>
    <message>
        <source>Error: Specified data directory &quot;%1&quot; does not exist.</source>
        <translation>Error: la carpeta de datos «%1» no existe.</translation>
    </message>
    <message>
        <source>Error: Cannot parse configuration file: %1. Only use key=value syntax.</source>
        <translation>Error: no se puede leer el archivo de configuración: %1. Use solo la forma clave=valor.</translation>
    </message>
    <message>
        <source>Error: Invalid combination of -regtest and -testnet.</source>
        <translation>Error: -regtest y -testnet no se pueden usar juntos.</translation>
    </message>
    <message>
        <source>Error: Cannot write to data directory %1</source>
        <translation>Error: no se puede escribir en la carpeta de datos %1</translation>
    </message>
    <message>
        <source>Error reading masternode configuration file: %1</source>
        <translation>Error al leer la configuración de masternodes: %1</translation>
    </message>
    <message>
        <source>A fatal error occurred. Varnex can no longer continue safely and will quit.</source>
        <translation>Se ha producido un error grave. Varnex no puede continuar con seguridad y se cerrará.</translation>
    </message>
    <message>
        <source>Error</source>
        <translation>Error</translation>
    </message>
    <message>
        <source>Warning</source>
        <translation>Aviso</translation>
    </message>
    <message>
        <source>Information</source>
        <translation>Información</translation>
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
        <translation>&amp;Guardar imagen…</translation>
    </message>
    <message>
        <source>&amp;Copy Image</source>
        <translation>&amp;Copiar imagen</translation>
    </message>
    <message>
        <source>Save QR Code</source>
        <translation>Guardar código QR</translation>
    </message>
    <message>
        <source>PNG Image (*.png)</source>
        <translation>Imagen PNG (*.png)</translation>
    </message>
    <message>
        <source>The image could not be saved to %1.</source>
        <translation>No se pudo guardar la imagen en %1.</translation>
    </message>
</context>
<context>
    <name>RPCConsole</name>
    <message>
        <source>Tools window</source>
        <translation>Herramientas</translation>
    </message>
    <message>
        <source>&amp;Information</source>
        <translation>&amp;Información</translation>
    </message>
    <message>
        <source>General</source>
        <translation>General</translation>
    </message>
    <message>
        <source>Client name</source>
        <translation>Nombre del programa</translation>
    </message>
    <message>
        <source>N/A</source>
        <translation>n/d</translation>
    </message>
    <message>
        <source>Client version</source>
        <translation>Versión del programa</translation>
    </message>
    <message>
        <source>Using OpenSSL version</source>
        <translation>Versión de OpenSSL</translation>
    </message>
    <message>
        <source>Using BerkeleyDB version</source>
        <translation>Versión de BerkeleyDB</translation>
    </message>
    <message>
        <source>Build date</source>
        <translation>Fecha de compilación</translation>
    </message>
    <message>
        <source>Startup time</source>
        <translation>Iniciado el</translation>
    </message>
    <message>
        <source>Network</source>
        <translation>Red</translation>
    </message>
    <message>
        <source>Name</source>
        <translation>Nombre</translation>
    </message>
    <message>
        <source>Number of connections</source>
        <translation>Número de conexiones</translation>
    </message>
    <message>
        <source>Number of Masternodes</source>
        <translation>Número de masternodes</translation>
    </message>
    <message>
        <source>Block chain</source>
        <translation>Cadena de bloques</translation>
    </message>
    <message>
        <source>Current number of blocks</source>
        <translation>Número de bloques</translation>
    </message>
    <message>
        <source>Last block time</source>
        <translation>Hora del último bloque</translation>
    </message>
    <message>
        <source>Debug log file</source>
        <translation>Archivo de registro</translation>
    </message>
    <message>
        <source>Open the Varnex debug log file from the current data directory. This can take a few seconds for large log files.</source>
        <translation>Abre el archivo de registro de Varnex de la carpeta de datos. Con archivos grandes puede tardar unos segundos.</translation>
    </message>
    <message>
        <source>&amp;Open</source>
        <translation>A&amp;brir</translation>
    </message>
    <message>
        <source>&amp;Console</source>
        <translation>C&amp;onsola</translation>
    </message>
    <message>
        <source>Clear console</source>
        <translation>Vaciar la consola</translation>
    </message>
    <message>
        <source>&amp;Network Traffic</source>
        <translation>&amp;Tráfico de red</translation>
    </message>
    <message>
        <source>C&amp;lear</source>
        <translation>&amp;Vaciar</translation>
    </message>
    <message>
        <source>Totals</source>
        <translation>Totales</translation>
    </message>
    <message>
        <source>Received</source>
        <translation>Recibido</translation>
    </message>
    <message>
        <source>Sent</source>
        <translation>Enviado</translation>
    </message>
    <message>
        <source>&amp;Peers</source>
        <translation>&amp;Pares</translation>
    </message>
    <message>
        <source>Select a peer to view detailed information.</source>
        <translation>Elija un par para ver más sobre él.</translation>
    </message>
    <message>
        <source>Direction</source>
        <translation>Dirección</translation>
    </message>
    <message>
        <source>Protocol</source>
        <translation>Protocolo</translation>
    </message>
    <message>
        <source>Version</source>
        <translation>Versión</translation>
    </message>
    <message>
        <source>Services</source>
        <translation>Servicios</translation>
    </message>
    <message>
        <source>Starting Height</source>
        <translation>Altura inicial</translation>
    </message>
    <message>
        <source>Sync Height</source>
        <translation>Altura anunciada</translation>
    </message>
    <message>
        <source>Ban Score</source>
        <translation>Puntos de sanción</translation>
    </message>
    <message>
        <source>Connection Time</source>
        <translation>Conectado desde hace</translation>
    </message>
    <message>
        <source>Last Send</source>
        <translation>Último envío hace</translation>
    </message>
    <message>
        <source>Last Receive</source>
        <translation>Última recepción hace</translation>
    </message>
    <message>
        <source>Bytes Sent</source>
        <translation>Datos enviados</translation>
    </message>
    <message>
        <source>Bytes Received</source>
        <translation>Datos recibidos</translation>
    </message>
    <message>
        <source>Ping Time</source>
        <translation>Tiempo de respuesta</translation>
    </message>
    <message>
        <source>&amp;Wallet Repair</source>
        <translation>Reparación del &amp;monedero</translation>
    </message>
    <message>
        <source>Wallet repair options.</source>
        <translation>Reparar el monedero.</translation>
    </message>
    <message>
        <source>The buttons below will restart the wallet with command-line options to repair the wallet, fix issues with corrupt blockhain files or missing/obsolete transactions.</source>
        <translation>Cada uno de estos botones reinicia el programa con una opción que repara el monedero, los archivos dañados de la cadena de bloques o las transacciones que faltan o sobran.</translation>
    </message>
    <message>
        <source>Wallet In Use:</source>
        <translation>Monedero en uso:</translation>
    </message>
    <message>
        <source>Salvage wallet</source>
        <translation>Rescatar el monedero</translation>
    </message>
    <message>
        <source>Attempt to recover private keys from a corrupt wallet.dat.</source>
        <translation>Intenta recuperar las claves privadas de un wallet.dat dañado.</translation>
    </message>
    <message>
        <source>Rescan blockchain files</source>
        <translation>Releer la cadena de bloques</translation>
    </message>
    <message>
        <source>Rescan the block chain for missing wallet transactions.</source>
        <translation>Busca en la cadena de bloques las transacciones que faltan en el monedero.</translation>
    </message>
    <message>
        <source>Recover transactions 1</source>
        <translation>Recuperar transacciones 1</translation>
    </message>
    <message>
        <source>Recover transactions from blockchain (keep meta-data, e.g. account owner).</source>
        <translation>Vuelve a leer todas las transacciones de la cadena (conserva datos como la cuenta).</translation>
    </message>
    <message>
        <source>Recover transactions 2</source>
        <translation>Recuperar transacciones 2</translation>
    </message>
    <message>
        <source>Recover transactions from blockchain (drop meta-data).</source>
        <translation>Vuelve a leer todas las transacciones de la cadena (se pierden los demás datos).</translation>
    </message>
    <message>
        <source>Upgrade wallet format</source>
        <translation>Actualizar el formato</translation>
    </message>
    <message>
        <source>Upgrade wallet to latest format on startup. (Note: this is NOT an update of the wallet itself!)</source>
        <translation>Pasa el monedero al último formato al iniciar. (¡NO es una actualización del programa!)</translation>
    </message>
    <message>
        <source>Rebuild index</source>
        <translation>Reconstruir el índice</translation>
    </message>
    <message>
        <source>Rebuild block chain index from current blk000??.dat files.</source>
        <translation>Reconstruye el índice de la cadena de bloques a partir de los archivos blk000??.dat.</translation>
    </message>
    <message>
        <source>Delete local Blockchain Folders</source>
        <translation>Borrar la cadena de bloques</translation>
    </message>
    <message>
        <source>Deletes all local blockchain folders so the wallet synchronizes from scratch.</source>
        <translation>Borra todas las carpetas de la cadena de bloques, que el monedero volverá a descargar.</translation>
    </message>
    <message>
        <source>In:</source>
        <translation>Entrantes:</translation>
    </message>
    <message>
        <source>Out:</source>
        <translation>Salientes:</translation>
    </message>
    <message>
        <source>Welcome to the Varnex RPC console.</source>
        <translation>Bienvenida a la consola RPC de Varnex.</translation>
    </message>
    <message>
        <source>Use up and down arrows to navigate history, and &lt;b&gt;Ctrl-L&lt;/b&gt; to clear screen.</source>
        <translation>Las flechas arriba y abajo recuperan órdenes anteriores; &lt;b&gt;Ctrl-L&lt;/b&gt; vacía la pantalla.</translation>
    </message>
    <message>
        <source>Type &lt;b&gt;help&lt;/b&gt; for an overview of available commands.</source>
        <translation>Escriba &lt;b&gt;help&lt;/b&gt; para ver todas las órdenes.</translation>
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
        <translation>Descargar de nuevo la cadena de bloques</translation>
    </message>
    <message>
        <source>This will delete your local blockchain folders and the wallet will synchronize the complete Blockchain from scratch.&lt;br /&gt;&lt;br /&gt;</source>
        <translation>Se borrarán las carpetas de la cadena de bloques, y el monedero volverá a descargarla entera.&lt;br /&gt;&lt;br /&gt;</translation>
    </message>
    <message>
        <source>This needs quite some time and downloads a lot of data.&lt;br /&gt;&lt;br /&gt;</source>
        <translation>Esto tarda bastante y descarga muchos datos.&lt;br /&gt;&lt;br /&gt;</translation>
    </message>
    <message>
        <source>Your transactions and funds will be visible again after the download has completed.&lt;br /&gt;&lt;br /&gt;</source>
        <translation>Sus transacciones y fondos volverán a verse cuando termine la descarga.&lt;br /&gt;&lt;br /&gt;</translation>
    </message>
    <message>
        <source>Do you want to continue?.&lt;br /&gt;</source>
        <translation>¿Desea continuar?&lt;br /&gt;</translation>
    </message>
    <message>
        <source>never</source>
        <translation>nunca</translation>
    </message>
    <message>
        <source>via %1</source>
        <translation>por %1</translation>
    </message>
    <message>
        <source>Inbound</source>
        <translation>Entrante</translation>
    </message>
    <message>
        <source>Outbound</source>
        <translation>Saliente</translation>
    </message>
    <message>
        <source>Fetching...</source>
        <translation>Consultando…</translation>
    </message>
    <message>
        <source>Unknown</source>
        <translation>Desconocida</translation>
    </message>
</context>
<context>
    <name>ReceiveCoinsDialog</name>
    <message>
        <source>RECEIVE</source>
        <translation>RECIBIR</translation>
    </message>
    <message>
        <source>Use this form to request payments. All fields are &lt;b&gt;optional&lt;/b&gt;.</source>
        <translation>Use este formulario para solicitar pagos. Todos los campos son &lt;b&gt;opcionales&lt;/b&gt;.</translation>
    </message>
    <message>
        <source>An optional label to associate with the new receiving address.</source>
        <translation>Una etiqueta opcional para la nueva dirección de recepción.</translation>
    </message>
    <message>
        <source>&amp;Label:</source>
        <translation>&amp;Etiqueta:</translation>
    </message>
    <message>
        <source>An optional amount to request. Leave this empty or zero to not request a specific amount.</source>
        <translation>Un importe opcional. Déjelo vacío o en cero para no solicitar un importe concreto.</translation>
    </message>
    <message>
        <source>&amp;Amount:</source>
        <translation>&amp;Importe:</translation>
    </message>
    <message>
        <source>An optional message to attach to the payment request, which will be displayed when the request is opened. Note: The message will not be sent with the payment over the Varnex network.</source>
        <translation>Un mensaje opcional que se mostrará al abrir la solicitud de pago. No se enviará con el pago por la red Varnex.</translation>
    </message>
    <message>
        <source>&amp;Message:</source>
        <translation>&amp;Mensaje:</translation>
    </message>
    <message>
        <source>Reuse one of the previously used receiving addresses.&lt;br&gt;Reusing addresses has security and privacy issues.&lt;br&gt;Do not use this unless re-generating a payment request made before.</source>
        <translation>Reutilizar una dirección de recepción ya usada.&lt;br&gt;Esto perjudica la seguridad y la privacidad.&lt;br&gt;Úselo solo para rehacer una solicitud de pago anterior.</translation>
    </message>
    <message>
        <source>R&amp;euse an existing receiving address (not recommended)</source>
        <translation>&amp;Reutilizar una dirección de recepción existente (no recomendado)</translation>
    </message>
    <message>
        <source>&amp;Request payment</source>
        <translation>&amp;Solicitar pago</translation>
    </message>
    <message>
        <source>Clear all fields of the form.</source>
        <translation>Vaciar todos los campos.</translation>
    </message>
    <message>
        <source>Clear</source>
        <translation>Borrar</translation>
    </message>
    <message>
        <source>Requested payments history</source>
        <translation>Historial de pagos solicitados</translation>
    </message>
    <message>
        <source>Show the selected request (does the same as double clicking an entry)</source>
        <translation>Mostrar la solicitud seleccionada (igual que un doble clic)</translation>
    </message>
    <message>
        <source>Show</source>
        <translation>Mostrar</translation>
    </message>
    <message>
        <source>Remove the selected entries from the list</source>
        <translation>Quitar de la lista las entradas seleccionadas</translation>
    </message>
    <message>
        <source>Remove</source>
        <translation>Quitar</translation>
    </message>
    <message>
        <source>Copy label</source>
        <translation>Copiar etiqueta</translation>
    </message>
    <message>
        <source>Copy message</source>
        <translation>Copiar mensaje</translation>
    </message>
    <message>
        <source>Copy amount</source>
        <translation>Copiar el importe</translation>
    </message>
    <message>
        <source>Copy address</source>
        <translation>Copiar dirección</translation>
    </message>
    <message>
        <source>New receiving address</source>
        <translation>Nueva dirección de recepción</translation>
    </message>
    <message>
        <source>Could not unlock wallet.</source>
        <translation>No se pudo desbloquear el monedero.</translation>
    </message>
    <message>
        <source>New key generation failed.</source>
        <translation>No se pudo generar una clave nueva.</translation>
    </message>
</context>
<context>
    <name>ReceiveRequestDialog</name>
    <message>
        <source>QR Code</source>
        <translation>Código QR</translation>
    </message>
    <message>
        <source>Copy &amp;URI</source>
        <translation>Copiar &amp;URI</translation>
    </message>
    <message>
        <source>Copy &amp;Address</source>
        <translation>Copiar &amp;dirección</translation>
    </message>
    <message>
        <source>&amp;Save Image...</source>
        <translation>&amp;Guardar imagen…</translation>
    </message>
    <message>
        <source>Request payment to %1</source>
        <translation>Solicitar pago a %1</translation>
    </message>
    <message>
        <source>Resulting URI too long, try to reduce the text for label / message.</source>
        <translation>La URI es demasiado larga; acorte la etiqueta o el mensaje.</translation>
    </message>
    <message>
        <source>Error encoding URI into QR Code.</source>
        <translation>Error al codificar la URI en un código QR.</translation>
    </message>
    <message>
        <source>Payment information</source>
        <translation>Información del pago</translation>
    </message>
    <message>
        <source>URI</source>
        <translation>URI</translation>
    </message>
    <message>
        <source>Address</source>
        <translation>Dirección</translation>
    </message>
    <message>
        <source>Amount</source>
        <translation>Importe</translation>
    </message>
    <message>
        <source>Label</source>
        <translation>Etiqueta</translation>
    </message>
    <message>
        <source>Message</source>
        <translation>Mensaje</translation>
    </message>
</context>
<context>
    <name>RecentRequestsTableModel</name>
    <message>
        <source>(no label)</source>
        <translation>(sin etiqueta)</translation>
    </message>
    <message>
        <source>(no message)</source>
        <translation>(sin mensaje)</translation>
    </message>
    <message>
        <source>(no amount)</source>
        <translation>(sin importe)</translation>
    </message>
    <message>
        <source>Date</source>
        <translation>Fecha</translation>
    </message>
    <message>
        <source>Label</source>
        <translation>Etiqueta</translation>
    </message>
    <message>
        <source>Address</source>
        <translation>Dirección</translation>
    </message>
    <message>
        <source>Message</source>
        <translation>Mensaje</translation>
    </message>
</context>
<context>
    <name>SendCoinsDialog</name>
    <message>
        <source>Send Coins</source>
        <translation>Enviar monedas</translation>
    </message>
    <message>
        <source>SEND</source>
        <translation>ENVIAR</translation>
    </message>
    <message>
        <source>Coin Control Features</source>
        <translation>Control de monedas</translation>
    </message>
    <message>
        <source>Open Coin Control...</source>
        <translation>Elegir monedas…</translation>
    </message>
    <message>
        <source>Coins automatically selected</source>
        <translation>Monedas elegidas automáticamente</translation>
    </message>
    <message>
        <source>Insufficient funds!</source>
        <translation>¡Fondos insuficientes!</translation>
    </message>
    <message>
        <source>Quantity:</source>
        <translation>Cantidad:</translation>
    </message>
    <message>
        <source>Amount:</source>
        <translation>Importe:</translation>
    </message>
    <message>
        <source>Fee:</source>
        <translation>Comisión:</translation>
    </message>
    <message>
        <source>After Fee:</source>
        <translation>Tras comisión:</translation>
    </message>
    <message>
        <source>Bytes:</source>
        <translation>Bytes:</translation>
    </message>
    <message>
        <source>Priority:</source>
        <translation>Prioridad:</translation>
    </message>
    <message>
        <source>medium</source>
        <translation>media</translation>
    </message>
    <message>
        <source>Dust:</source>
        <translation>Polvo:</translation>
    </message>
    <message>
        <source>no</source>
        <translation>no</translation>
    </message>
    <message>
        <source>Change:</source>
        <translation>Cambio:</translation>
    </message>
    <message>
        <source>If this is activated, but the change address is empty or invalid, change will be sent to a newly generated address.</source>
        <translation>Si está marcado, pero la dirección está vacía o no es válida, el cambio va a una dirección nueva.</translation>
    </message>
    <message>
        <source>Custom change address</source>
        <translation>Dirección de cambio propia</translation>
    </message>
    <message>
        <source>Split UTXO</source>
        <translation>Dividir</translation>
    </message>
    <message>
        <source># of outputs</source>
        <translation>Número</translation>
    </message>
    <message>
        <source>UTXO Size:</source>
        <translation>Importe por parte:</translation>
    </message>
    <message>
        <source>QuickTX technology allows for near instant transactions - A flat fee of 0.01 VRX applies</source>
        <translation>Con QuickTX los pagos llegan casi al instante. La comisión es siempre de 0.01 VRX.</translation>
    </message>
    <message>
        <source>QuickTX</source>
        <translation>QuickTX</translation>
    </message>
    <message>
        <source>Confirmation time:</source>
        <translation>Tiempo de confirmación:</translation>
    </message>
    <message>
        <source>normal</source>
        <translation>normal</translation>
    </message>
    <message>
        <source>fast</source>
        <translation>rápido</translation>
    </message>
    <message>
        <source>(Smart fee not initialized yet. This usually takes a few blocks...)</source>
        <translation>(Aún no hay estimación. Suele tardar unos bloques…)</translation>
    </message>
    <message>
        <source>Transaction Fee:</source>
        <translation>Comisión:</translation>
    </message>
    <message>
        <source>Choose...</source>
        <translation>Elegir…</translation>
    </message>
    <message>
        <source>collapse fee-settings</source>
        <translation>plegar los ajustes de la comisión</translation>
    </message>
    <message>
        <source>Minimize</source>
        <translation>Minimizar</translation>
    </message>
    <message>
        <source>Recommended</source>
        <translation>Recomendada</translation>
    </message>
    <message>
        <source>Custom:</source>
        <translation>Propia:</translation>
    </message>
    <message>
        <source>If the custom fee is set to 1000 uVRXs and the transaction is only 250 bytes, then &quot;per kilobyte&quot; only pays 250 uVRXs in fee,&lt;br /&gt;while &quot;at least&quot; pays 1000 uVRXs. For transactions bigger than a kilobyte both pay by kilobyte.</source>
        <translation>Si la comisión propia es de 1000 uVRX y la transacción solo tiene 250 bytes, «por kilobyte» paga solo 250 uVRX,&lt;br /&gt;pero «al menos» paga 1000 uVRX. Por encima de un kilobyte ambas pagan por kilobyte.</translation>
    </message>
    <message>
        <source>per kilobyte</source>
        <translation>por kilobyte</translation>
    </message>
    <message>
        <source>If the custom fee is set to 1000 uVRXs and the transaction is only 250 bytes, then &quot;per kilobyte&quot; only pays 250 uVRXs in fee,&lt;br /&gt;while &quot;total at least&quot; pays 1000 uVRXs. For transactions bigger than a kilobyte both pay by kilobyte.</source>
        <translation>Si la comisión propia es de 1000 uVRX y la transacción solo tiene 250 bytes, «por kilobyte» paga solo 250 uVRX,&lt;br /&gt;pero «al menos» paga 1000 uVRX. Por encima de un kilobyte ambas pagan por kilobyte.</translation>
    </message>
    <message>
        <source>total at least</source>
        <translation>al menos, en total</translation>
    </message>
    <message>
        <source>Paying only the minimum fee is just fine as long as there is less transaction volume than space in the blocks.&lt;br /&gt;But be aware that this can end up in a never confirming transaction once there is more demand for Varnex transactions than the network can process.</source>
        <translation>La comisión mínima basta mientras haya más espacio en los bloques que transacciones.&lt;br /&gt;Pero si hay más transacciones de las que la red puede procesar, la suya quizá no se confirme nunca.</translation>
    </message>
    <message>
        <source>(read the tooltip)</source>
        <translation>(lea la nota)</translation>
    </message>
    <message>
        <source>Send as zero-fee transaction if possible</source>
        <translation>Enviar sin comisión si es posible</translation>
    </message>
    <message>
        <source>(confirmation may take longer)</source>
        <translation>(la confirmación puede tardar más)</translation>
    </message>
    <message>
        <source>Confirm the send action</source>
        <translation>Confirmar el envío</translation>
    </message>
    <message>
        <source>S&amp;end</source>
        <translation>En&amp;viar</translation>
    </message>
    <message>
        <source>Clear all fields of the form.</source>
        <translation>Vaciar todos los campos.</translation>
    </message>
    <message>
        <source>&amp;Clear All</source>
        <translation>&amp;Borrar todo</translation>
    </message>
    <message>
        <source>Send to multiple recipients at once</source>
        <translation>Enviar a varios destinatarios a la vez</translation>
    </message>
    <message>
        <source>Add &amp;Recipient</source>
        <translation>Añadi&amp;r destinatario</translation>
    </message>
    <message>
        <source>Balance:</source>
        <translation>Saldo:</translation>
    </message>
    <message>
        <source>Warning: Invalid VRX address</source>
        <translation>Atención: dirección VRX no válida</translation>
    </message>
    <message>
        <source>Warning: Unknown change address</source>
        <translation>Atención: dirección desconocida</translation>
    </message>
    <message>
        <source>(no label)</source>
        <translation>(sin etiqueta)</translation>
    </message>
    <message>
        <source>The split block tool does not work when sending to outside addresses. Try again.</source>
        <translation>Solo se puede dividir lo que va a una dirección propia. Inténtelo de nuevo.</translation>
    </message>
    <message>
        <source>The split block tool does not work with multiple addresses. Try again.</source>
        <translation>No se puede dividir un envío a varias direcciones. Inténtelo de nuevo.</translation>
    </message>
    <message>
        <source>The number of outputs must be a whole number, and at least 1.</source>
        <translation>El número de partes debe ser un número entero, al menos 1.</translation>
    </message>
    <message>
        <source>Each output would get only %1, which is too little to be sent. Please choose fewer outputs.</source>
        <translation>Cada parte recibiría solo %1, demasiado poco para enviarse. Elija menos partes.</translation>
    </message>
    <message>
        <source>using QuickTX</source>
        <translation>con QuickTX</translation>
    </message>
    <message>
        <source>%1 to %2</source>
        <translation>%1 a %2</translation>
    </message>
    <message>
        <source>are added as transaction fee</source>
        <translation>se añaden como comisión</translation>
    </message>
    <message>
        <source>Total Amount = &lt;b&gt;%1&lt;/b&gt;&lt;br /&gt;= %2</source>
        <translation>Importe total = &lt;b&gt;%1&lt;/b&gt;&lt;br /&gt;= %2</translation>
    </message>
    <message>
        <source> split into %1 outputs using the UTXO splitter.</source>
        <translation> en %1 partes.</translation>
    </message>
    <message>
        <source>&lt;b&gt;(%1 of %2 entries displayed)&lt;/b&gt;</source>
        <translation>&lt;b&gt;(%1 de %2 destinatarios mostrados)&lt;/b&gt;</translation>
    </message>
    <message>
        <source>Are you sure you want to send?</source>
        <translation>¿Seguro que quiere enviar?</translation>
    </message>
    <message>
        <source>Confirm send coins</source>
        <translation>Confirmar el envío</translation>
    </message>
    <message>
        <source>Error: The wallet was unlocked only to staking coins. Unlock canceled.</source>
        <translation>Error: el monedero solo está abierto para staking. Desbloqueo cancelado.</translation>
    </message>
    <message>
        <source>The amount to pay must be larger than 0.</source>
        <translation>El importe debe ser mayor que 0.</translation>
    </message>
    <message>
        <source>The recipient address is not valid, please recheck.</source>
        <translation>La dirección del destinatario no es válida. Compruébela.</translation>
    </message>
    <message>
        <source>The amount exceeds your balance.</source>
        <translation>El importe supera su saldo.</translation>
    </message>
    <message>
        <source>The total exceeds your balance when the %1 transaction fee is included.</source>
        <translation>Con la comisión de %1, el total supera su saldo.</translation>
    </message>
    <message>
        <source>Duplicate address found, can only send to each address once per send operation.</source>
        <translation>Hay una dirección repetida. Cada una solo se puede pagar una vez por envío.</translation>
    </message>
    <message>
        <source>Error: The wallet was unlocked only to staking coins.</source>
        <translation>Error: el monedero solo está abierto para staking.</translation>
    </message>
    <message>
        <source>A fee %1 times higher than %2 per kB is considered an insanely high fee.</source>
        <translation>Una comisión %1 veces mayor que %2 por kB se considera desmesurada.</translation>
    </message>
    <message>
        <source>Transaction creation failed!</source>
        <translation>¡No se pudo crear la transacción!</translation>
    </message>
    <message>
        <source>Estimated to get 6 confirmations near instantly with &lt;b&gt;QuickTX&lt;/b&gt;!</source>
        <translation>¡6 confirmaciones casi al instante con &lt;b&gt;QuickTX&lt;/b&gt;!</translation>
    </message>
    <message numerus="yes">
        <source>Estimated to begin confirmation within %n block(s).</source>
        <translation>
            <numerusform>Confirmación estimada en %n bloque.</numerusform>
            <numerusform>Confirmación estimada en %n bloques.</numerusform>
        </translation>
    </message>
    <message>
        <source>Pay only the minimum fee of %1</source>
        <translation>Pagar solo la comisión mínima de %1</translation>
    </message>
    <message>
        <source>The transaction was rejected!</source>
        <translation>¡La transacción fue rechazada!</translation>
    </message>
</context>
<context>
    <name>SendCoinsEntry</name>
    <message>
        <source>This is a normal payment.</source>
        <translation>Este es un pago normal.</translation>
    </message>
    <message>
        <source>Pa&amp;y To:</source>
        <translation>Pa&amp;gar a:</translation>
    </message>
    <message>
        <source>The VRX address to send the payment to</source>
        <translation>La dirección VRX a la que se envía el pago</translation>
    </message>
    <message>
        <source>Choose previously used address</source>
        <translation>Elegir una dirección ya usada</translation>
    </message>
    <message>
        <source>Alt+A</source>
        <translation>Alt+L</translation>
    </message>
    <message>
        <source>Paste address from clipboard</source>
        <translation>Pegar la dirección del portapapeles</translation>
    </message>
    <message>
        <source>Remove this entry</source>
        <translation>Quitar esta entrada</translation>
    </message>
    <message>
        <source>&amp;Label:</source>
        <translation>&amp;Etiqueta:</translation>
    </message>
    <message>
        <source>Enter a label for this address to add it to the list of used addresses</source>
        <translation>Ponga una etiqueta a esta dirección para añadirla a la lista de direcciones usadas</translation>
    </message>
    <message>
        <source>Enter a label for this address to add it to your address book</source>
        <translation>Ponga una etiqueta a esta dirección para añadirla a la libreta</translation>
    </message>
    <message>
        <source>A&amp;mount:</source>
        <translation>&amp;Importe:</translation>
    </message>
    <message>
        <source>Message:</source>
        <translation>Mensaje:</translation>
    </message>
    <message>
        <source>A message that was attached to the varnex: URI which will be stored with the transaction for your reference. Note: This message will not be sent over the Varnex network.</source>
        <translation>Un mensaje que venía con el enlace varnex:, que se guarda con la transacción como referencia. No se envía por la red Varnex.</translation>
    </message>
    <message>
        <source>This is an unverified payment request.</source>
        <translation>Esta es una solicitud de pago sin verificar.</translation>
    </message>
    <message>
        <source>Pay To:</source>
        <translation>Pagar a:</translation>
    </message>
    <message>
        <source>Memo:</source>
        <translation>Nota:</translation>
    </message>
    <message>
        <source>This is a verified payment request.</source>
        <translation>Esta es una solicitud de pago verificada.</translation>
    </message>
</context>
<context>
    <name>ShutdownWindow</name>
    <message>
        <source>Varnex Core is shutting down...</source>
        <translation>Varnex Core se está cerrando…</translation>
    </message>
    <message>
        <source>Do not shut down the computer until this window disappears.</source>
        <translation>No apague el equipo hasta que desaparezca esta ventana.</translation>
    </message>
</context>
<context>
    <name>SignVerifyMessageDialog</name>
    <message>
        <source>Signatures - Sign / Verify a Message</source>
        <translation>Firmas: firmar y verificar un mensaje</translation>
    </message>
    <message>
        <source>&amp;Sign Message</source>
        <translation>&amp;Firmar</translation>
    </message>
    <message>
        <source>You can sign messages with your addresses to prove you own them. Be careful not to sign anything vague, as phishing attacks may try to trick you into signing your identity over to them. Only sign fully-detailed statements you agree to.</source>
        <translation>Puede firmar mensajes con sus direcciones para demostrar que son suyas. No firme nada impreciso: un estafador podría hacerse pasar por usted. Firme solo declaraciones detalladas con las que esté de acuerdo.</translation>
    </message>
    <message>
        <source>The VRX address to sign the message with</source>
        <translation>La dirección VRX con la que se firma el mensaje</translation>
    </message>
    <message>
        <source>Choose previously used address</source>
        <translation>Elegir una dirección ya usada</translation>
    </message>
    <message>
        <source>Paste address from clipboard</source>
        <translation>Pegar la dirección del portapapeles</translation>
    </message>
    <message>
        <source>Enter the message you want to sign here</source>
        <translation>Escriba aquí el mensaje que quiere firmar</translation>
    </message>
    <message>
        <source>Signature</source>
        <translation>Firma</translation>
    </message>
    <message>
        <source>Click &quot;Sign Message&quot; to generate signature</source>
        <translation>Pulse «Firmar el mensaje» para obtener la firma</translation>
    </message>
    <message>
        <source>Copy the current signature to the system clipboard</source>
        <translation>Copiar la firma al portapapeles</translation>
    </message>
    <message>
        <source>Sign the message to prove you own this VRX address</source>
        <translation>Firmar el mensaje para demostrar que esta dirección VRX es suya</translation>
    </message>
    <message>
        <source>Sign &amp;Message</source>
        <translation>Firmar el &amp;mensaje</translation>
    </message>
    <message>
        <source>Reset all sign message fields</source>
        <translation>Vaciar todos los campos de esta página</translation>
    </message>
    <message>
        <source>&amp;Clear All</source>
        <translation>&amp;Borrar todo</translation>
    </message>
    <message>
        <source>&amp;Verify Message</source>
        <translation>&amp;Verificar</translation>
    </message>
    <message>
        <source>Enter the signing address, message (ensure you copy line breaks, spaces, tabs, etc. exactly) and signature below to verify the message. Be careful not to read more into the signature than what is in the signed message itself, to avoid being tricked by a man-in-the-middle attack.</source>
        <translation>Escriba la dirección, el mensaje (copie exactamente saltos de línea, espacios, tabuladores, etc.) y la firma para verificar el mensaje. La firma no demuestra más que lo que dice el propio mensaje: no suponga más, o un intermediario podría engañarle.</translation>
    </message>
    <message>
        <source>The VRX address the message was signed with</source>
        <translation>La dirección VRX con la que se firmó el mensaje</translation>
    </message>
    <message>
        <source>Verify the message to ensure it was signed with the specified VRX address</source>
        <translation>Comprobar que el mensaje se firmó con esta dirección VRX</translation>
    </message>
    <message>
        <source>Verify &amp;Message</source>
        <translation>Verificar el &amp;mensaje</translation>
    </message>
    <message>
        <source>Reset all verify message fields</source>
        <translation>Vaciar todos los campos de esta página</translation>
    </message>
    <message>
        <source>The entered address does not refer to a key.</source>
        <translation>Esta dirección no corresponde a una clave.</translation>
    </message>
    <message>
        <source>The entered address is invalid.</source>
        <translation>La dirección no es válida.</translation>
    </message>
    <message>
        <source>Please check the address and try again.</source>
        <translation>Compruebe la dirección e inténtelo de nuevo.</translation>
    </message>
    <message>
        <source>Wallet unlock was cancelled.</source>
        <translation>El monedero no se ha desbloqueado.</translation>
    </message>
    <message>
        <source>Private key for the entered address is not available.</source>
        <translation>La clave privada de esta dirección no está disponible.</translation>
    </message>
    <message>
        <source>Message signing failed.</source>
        <translation>No se pudo firmar el mensaje.</translation>
    </message>
    <message>
        <source>Message signed.</source>
        <translation>El mensaje está firmado.</translation>
    </message>
    <message>
        <source>The signature could not be decoded.</source>
        <translation>La firma es ilegible.</translation>
    </message>
    <message>
        <source>The signature did not match the message digest.</source>
        <translation>La firma no corresponde al mensaje.</translation>
    </message>
    <message>
        <source>Message verified.</source>
        <translation>La firma es válida.</translation>
    </message>
    <message>
        <source>Message verification failed.</source>
        <translation>La firma no es válida.</translation>
    </message>
    <message>
        <source>Please check the signature and try again.</source>
        <translation>Compruebe la firma e inténtelo de nuevo.</translation>
    </message>
</context>
<context>
    <name>SplashScreen</name>
    <message>
        <source>[testnet]</source>
        <translation>[red de pruebas]</translation>
    </message>
    <message>
        <source>[regtest]</source>
        <translation>[regtest]</translation>
    </message>
    <message>
        <source>Version %1</source>
        <translation>Versión %1</translation>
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
            <numerusform>%n conexión activa con la red Varnex</numerusform>
            <numerusform>%n conexiones activas con la red Varnex</numerusform>
        </translation>
    </message>
    <message>
        <source>Active</source>
        <translation>Activo</translation>
    </message>
    <message>
        <source>Not Active</source>
        <translation>Inactivo</translation>
    </message>
    <message>
        <source>Staking is active
 MultiSend: %1</source>
        <translation>La participación está activa
 MultiSend: %1</translation>
    </message>
    <message>
        <source>Staking is not active
 MultiSend: %1</source>
        <translation>La participación no está activa
 MultiSend: %1</translation>
    </message>
    <message>
        <source>Wallet is &lt;b&gt;encrypted&lt;/b&gt; and currently &lt;b&gt;locked&lt;/b&gt;</source>
        <translation>El monedero está &lt;b&gt;cifrado&lt;/b&gt; y actualmente &lt;b&gt;bloqueado&lt;/b&gt;</translation>
    </message>
    <message>
        <source>Wallet is &lt;b&gt;encrypted&lt;/b&gt; and currently &lt;b&gt;unlocked&lt;/b&gt;</source>
        <translation>El monedero está &lt;b&gt;cifrado&lt;/b&gt; y actualmente &lt;b&gt;desbloqueado&lt;/b&gt;</translation>
    </message>
    <message>
        <source>Wallet is &lt;b&gt;encrypted&lt;/b&gt; and currently &lt;b&gt;unlocked&lt;/b&gt; for staking only</source>
        <translation>El monedero está &lt;b&gt;cifrado&lt;/b&gt; y actualmente &lt;b&gt;desbloqueado&lt;/b&gt; solo para participar</translation>
    </message>
</context>
<context>
    <name>SyncProgress</name>
    <message numerus="yes">
        <source>%n week(s)</source>
        <translation>
            <numerusform>%n semana</numerusform>
            <numerusform>%n semanas</numerusform>
        </translation>
    </message>
    <message numerus="yes">
        <source>%n hour(s)</source>
        <translation>
            <numerusform>%n hora</numerusform>
            <numerusform>%n horas</numerusform>
        </translation>
    </message>
    <message numerus="yes">
        <source>%n day(s)</source>
        <translation>
            <numerusform>%n día</numerusform>
            <numerusform>%n días</numerusform>
        </translation>
    </message>
    <message>
        <source>%1 and %2</source>
        <translation>%1 y %2</translation>
    </message>
    <message numerus="yes">
        <source>%n year(s)</source>
        <translation>
            <numerusform>%n año</numerusform>
            <numerusform>%n años</numerusform>
        </translation>
    </message>
    <message>
        <source>Synchronizing with network...</source>
        <translation>Sincronizando con la red…</translation>
    </message>
    <message>
        <source>Importing blocks from disk...</source>
        <translation>Importando bloques desde el disco…</translation>
    </message>
    <message>
        <source>Reindexing blocks on disk...</source>
        <translation>Reindexando los bloques del disco…</translation>
    </message>
    <message>
        <source>No block source available...</source>
        <translation>No hay ninguna fuente de bloques…</translation>
    </message>
    <message>
        <source>Synchronization pending...</source>
        <translation>Sincronización pendiente…</translation>
    </message>
    <message>
        <source>Synchronizing sporks...</source>
        <translation>Sincronizando sporks…</translation>
    </message>
    <message>
        <source>Synchronizing masternodes...</source>
        <translation>Sincronizando masternodes…</translation>
    </message>
    <message>
        <source>Synchronizing masternode winners...</source>
        <translation>Sincronizando masternodes ganadores…</translation>
    </message>
    <message>
        <source>Synchronizing budgets...</source>
        <translation>Sincronizando presupuestos…</translation>
    </message>
    <message>
        <source>Synchronizing community proposals...</source>
        <translation>Sincronizando propuestas…</translation>
    </message>
    <message>
        <source>Synchronization failed</source>
        <translation>La sincronización ha fallado</translation>
    </message>
    <message>
        <source>Synchronization finished</source>
        <translation>Sincronización terminada</translation>
    </message>
    <message numerus="yes">
        <source>Processed %n blocks of transaction history.</source>
        <translation>
            <numerusform>Se ha procesado %n bloque del historial.</numerusform>
            <numerusform>Se han procesado %n bloques del historial.</numerusform>
        </translation>
    </message>
    <message>
        <source>Synchronizing additional data: %p%</source>
        <translation>Sincronizando datos adicionales: %p%</translation>
    </message>
    <message>
        <source>Up to date</source>
        <translation>Al día</translation>
    </message>
    <message>
        <source>%1 behind. Scanning block %2</source>
        <translation>%1 de retraso. Examinando el bloque %2</translation>
    </message>
    <message>
        <source>Catching up...</source>
        <translation>Poniéndose al día…</translation>
    </message>
    <message>
        <source>Last received block was generated %1 ago.</source>
        <translation>El último bloque recibido se generó hace %1.</translation>
    </message>
    <message>
        <source>Transactions after this will not yet be visible.</source>
        <translation>Las transacciones posteriores aún no son visibles.</translation>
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
        <translation>%1/sin conexión</translation>
    </message>
    <message>
        <source>%1 confirmations</source>
        <translation>%1 confirmaciones</translation>
    </message>
    <message>
        <source>%1/unconfirmed</source>
        <translation>%1/sin confirmar</translation>
    </message>
    <message>
        <source>%1/offline (verified via QuickTX)</source>
        <translation>%1/sin conexión (verificada por QuickTX)</translation>
    </message>
    <message>
        <source>%1 confirmations (verified via QuickTX)</source>
        <translation>%1 confirmaciones (verificada por QuickTX)</translation>
    </message>
    <message>
        <source>%1/confirmed (verified via QuickTX)</source>
        <translation>%1/confirmada (verificada por QuickTX)</translation>
    </message>
    <message>
        <source>%1/offline (QuickTX verification failed)</source>
        <translation>%1/sin conexión (falló la verificación QuickTX)</translation>
    </message>
    <message>
        <source>%1/confirmed (QuickTX verification failed)</source>
        <translation>%1/confirmada (falló la verificación QuickTX)</translation>
    </message>
    <message>
        <source>%1/offline (QuickTX verification in progress - %2 of %3 signatures)</source>
        <translation>%1/sin conexión (verificación QuickTX en curso: %2 de %3 firmas)</translation>
    </message>
    <message>
        <source>%1 confirmations (QuickTX verification in progress - %2 of %3 signatures)</source>
        <translation>%1 confirmaciones (verificación QuickTX en curso: %2 de %3 firmas)</translation>
    </message>
    <message>
        <source>%1/confirmed (QuickTX verification in progress - %2 of %3 signatures )</source>
        <translation>%1/confirmada (verificación QuickTX en curso: %2 de %3 firmas)</translation>
    </message>
    <message>
        <source>Date</source>
        <translation>Fecha</translation>
    </message>
    <message>
        <source>Net amount</source>
        <translation>Importe neto</translation>
    </message>
    <message>
        <source>Transaction ID</source>
        <translation>ID de transacción</translation>
    </message>
    <message>
        <source>Output index</source>
        <translation>Índice de salida</translation>
    </message>
    <message>
        <source>Generated coins must mature %1 blocks before they can be spent. When you generated this block, it was broadcast to the network to be added to the block chain. If it fails to get into the chain, its state will change to &quot;not accepted&quot; and it won&apos;t be spendable. This may occasionally happen if another node generates a block within a few seconds of yours.</source>
        <translation>Las monedas generadas deben madurar %1 bloques antes de poder gastarse. Cuando generó este bloque, se difundió a la red para añadirlo a la cadena. Si no entra en ella, su estado cambiará a «no aceptada» y no se podrá gastar. Esto ocurre a veces cuando otro nodo genera un bloque casi al mismo tiempo que el suyo.</translation>
    </message>
    <message numerus="yes">
        <source>Open for %n more block(s)</source>
        <translation>
            <numerusform>Abierta durante %n bloque más</numerusform>
            <numerusform>Abierta durante %n bloques más</numerusform>
        </translation>
    </message>
    <message>
        <source>Open until %1</source>
        <translation>Abierta hasta %1</translation>
    </message>
    <message>
        <source>conflicted</source>
        <translation>en conflicto</translation>
    </message>
    <message>
        <source>, has not been successfully broadcast yet</source>
        <translation>, aún no se ha difundido</translation>
    </message>
    <message numerus="yes">
        <source>, broadcast through %n node(s)</source>
        <translation>
            <numerusform>, difundida por %n nodo</numerusform>
            <numerusform>, difundida por %n nodos</numerusform>
        </translation>
    </message>
    <message>
        <source>Status</source>
        <translation>Estado</translation>
    </message>
    <message>
        <source>Source</source>
        <translation>Origen</translation>
    </message>
    <message>
        <source>Generated</source>
        <translation>Generada</translation>
    </message>
    <message>
        <source>From</source>
        <translation>De</translation>
    </message>
    <message>
        <source>own address</source>
        <translation>dirección propia</translation>
    </message>
    <message>
        <source>watch-only</source>
        <translation>solo observada</translation>
    </message>
    <message>
        <source>label</source>
        <translation>etiqueta</translation>
    </message>
    <message>
        <source>unknown</source>
        <translation>desconocido</translation>
    </message>
    <message>
        <source>To</source>
        <translation>A</translation>
    </message>
    <message>
        <source>Credit</source>
        <translation>Crédito</translation>
    </message>
    <message>
        <source>Total debit</source>
        <translation>Débito total</translation>
    </message>
    <message>
        <source>Total credit</source>
        <translation>Crédito total</translation>
    </message>
    <message>
        <source>Transaction fee</source>
        <translation>Comisión de transacción</translation>
    </message>
    <message>
        <source>not accepted</source>
        <translation>no aceptada</translation>
    </message>
    <message numerus="yes">
        <source>matures in %n more block(s)</source>
        <translation>
            <numerusform>madura en %n bloque más</numerusform>
            <numerusform>madura en %n bloques más</numerusform>
        </translation>
    </message>
    <message>
        <source>Debit</source>
        <translation>Débito</translation>
    </message>
    <message>
        <source>Message</source>
        <translation>Mensaje</translation>
    </message>
    <message>
        <source>Comment</source>
        <translation>Comentario</translation>
    </message>
    <message>
        <source>Merchant</source>
        <translation>Comerciante</translation>
    </message>
    <message>
        <source>Debug information</source>
        <translation>Información de depuración</translation>
    </message>
    <message>
        <source>Transaction</source>
        <translation>Transacción</translation>
    </message>
    <message>
        <source>Inputs</source>
        <translation>Entradas</translation>
    </message>
    <message>
        <source>true</source>
        <translation>sí</translation>
    </message>
    <message>
        <source>false</source>
        <translation>no</translation>
    </message>
    <message>
        <source>Amount</source>
        <translation>Importe</translation>
    </message>
</context>
<context>
    <name>TransactionDescDialog</name>
    <message>
        <source>Transaction details</source>
        <translation>Detalles de la transacción</translation>
    </message>
    <message>
        <source>This pane shows a detailed description of the transaction</source>
        <translation>Este panel muestra una descripción detallada de la transacción</translation>
    </message>
</context>
<context>
    <name>TransactionTableModel</name>
    <message>
        <source>Mined</source>
        <translation>Minado</translation>
    </message>
    <message>
        <source>Minted</source>
        <translation>Acuñado</translation>
    </message>
    <message>
        <source>Sent to</source>
        <translation>Enviado a</translation>
    </message>
    <message>
        <source>Received with</source>
        <translation>Recibido con</translation>
    </message>
    <message>
        <source>Masternode Reward</source>
        <translation>Recompensa de masternode</translation>
    </message>
    <message>
        <source>Received from</source>
        <translation>Recibido de</translation>
    </message>
    <message>
        <source>Payment to yourself</source>
        <translation>Pago a usted mismo</translation>
    </message>
    <message>
        <source>Date</source>
        <translation>Fecha</translation>
    </message>
    <message>
        <source>Type</source>
        <translation>Tipo</translation>
    </message>
    <message>
        <source>Address</source>
        <translation>Dirección</translation>
    </message>
    <message>
        <source>Transaction status. Hover over this field to show number of confirmations.</source>
        <translation>Estado de la transacción. Pase el ratón por encima para ver el número de confirmaciones.</translation>
    </message>
    <message>
        <source>Whether or not a watch-only address is involved in this transaction.</source>
        <translation>Si en la transacción interviene una dirección de solo observación.</translation>
    </message>
    <message>
        <source>Date and time that the transaction was received.</source>
        <translation>Fecha y hora en que se recibió la transacción.</translation>
    </message>
    <message>
        <source>Type of transaction.</source>
        <translation>Tipo de transacción.</translation>
    </message>
    <message>
        <source>Destination address of transaction.</source>
        <translation>Dirección de destino de la transacción.</translation>
    </message>
    <message>
        <source>Amount removed from or added to balance.</source>
        <translation>Importe restado del saldo o añadido a él.</translation>
    </message>
    <message numerus="yes">
        <source>Open for %n more block(s)</source>
        <translation>
            <numerusform>Abierta durante %n bloque más</numerusform>
            <numerusform>Abierta durante %n bloques más</numerusform>
        </translation>
    </message>
    <message>
        <source>Open until %1</source>
        <translation>Abierta hasta %1</translation>
    </message>
    <message>
        <source>Offline</source>
        <translation>Sin conexión</translation>
    </message>
    <message>
        <source>Unconfirmed</source>
        <translation>Sin confirmar</translation>
    </message>
    <message>
        <source>Confirming (%1 of %2 recommended confirmations)</source>
        <translation>Confirmándose (%1 de %2 confirmaciones recomendadas)</translation>
    </message>
    <message>
        <source>Confirmed (%1 confirmations)</source>
        <translation>Confirmada (%1 confirmaciones)</translation>
    </message>
    <message>
        <source>Conflicted</source>
        <translation>En conflicto</translation>
    </message>
    <message>
        <source>Immature (%1 confirmations, will be available after %2)</source>
        <translation>Inmadura (%1 confirmaciones, disponible después de %2)</translation>
    </message>
    <message>
        <source>This block was not received by any other nodes and will probably not be accepted!</source>
        <translation>Ningún otro nodo ha recibido este bloque. ¡Probablemente no se aceptará!</translation>
    </message>
    <message>
        <source>Orphan Block - Generated but not accepted. This does not impact your holdings.</source>
        <translation>Bloque huérfano: generado pero no aceptado. No afecta a sus fondos.</translation>
    </message>
    <message>
        <source>(n/a)</source>
        <translation>(n/d)</translation>
    </message>
    <message>
        <source>watch-only</source>
        <translation>solo observación</translation>
    </message>
</context>
<context>
    <name>TransactionView</name>
    <message>
        <source>Confirmed</source>
        <translation>Confirmada</translation>
    </message>
    <message>
        <source>Date</source>
        <translation>Fecha</translation>
    </message>
    <message>
        <source>Type</source>
        <translation>Tipo</translation>
    </message>
    <message>
        <source>Label</source>
        <translation>Etiqueta</translation>
    </message>
    <message>
        <source>Address</source>
        <translation>Dirección</translation>
    </message>
    <message>
        <source>ID</source>
        <translation>ID</translation>
    </message>
    <message>
        <source>Watch-only</source>
        <translation>Solo observada</translation>
    </message>
    <message>
        <source>All</source>
        <translation>Todas</translation>
    </message>
    <message>
        <source>Today</source>
        <translation>Hoy</translation>
    </message>
    <message>
        <source>This week</source>
        <translation>Esta semana</translation>
    </message>
    <message>
        <source>This month</source>
        <translation>Este mes</translation>
    </message>
    <message>
        <source>Last month</source>
        <translation>El mes pasado</translation>
    </message>
    <message>
        <source>This year</source>
        <translation>Este año</translation>
    </message>
    <message>
        <source>Range...</source>
        <translation>Intervalo…</translation>
    </message>
    <message>
        <source>Most Common</source>
        <translation>Las más comunes</translation>
    </message>
    <message>
        <source>Received with</source>
        <translation>Recibida con</translation>
    </message>
    <message>
        <source>Sent to</source>
        <translation>Enviada a</translation>
    </message>
    <message>
        <source>To yourself</source>
        <translation>A usted mismo</translation>
    </message>
    <message>
        <source>Mined</source>
        <translation>Minada</translation>
    </message>
    <message>
        <source>Minted</source>
        <translation>Por staking</translation>
    </message>
    <message>
        <source>Masternode Reward</source>
        <translation>Recompensa de masternode</translation>
    </message>
    <message>
        <source>Other</source>
        <translation>Otras</translation>
    </message>
    <message>
        <source>Enter address or label to search</source>
        <translation>Buscar dirección o etiqueta</translation>
    </message>
    <message>
        <source>Min amount</source>
        <translation>Importe mín.</translation>
    </message>
    <message>
        <source>Range:</source>
        <translation>Intervalo:</translation>
    </message>
    <message>
        <source>to</source>
        <translation>hasta</translation>
    </message>
    <message>
        <source>Copy address</source>
        <translation>Copiar dirección</translation>
    </message>
    <message>
        <source>Copy label</source>
        <translation>Copiar etiqueta</translation>
    </message>
    <message>
        <source>Copy amount</source>
        <translation>Copiar el importe</translation>
    </message>
    <message>
        <source>Copy transaction ID</source>
        <translation>Copiar ID de transacción</translation>
    </message>
    <message>
        <source>Edit label</source>
        <translation>Editar etiqueta</translation>
    </message>
    <message>
        <source>Show transaction details</source>
        <translation>Mostrar detalles de la transacción</translation>
    </message>
    <message>
        <source>Export Transaction History</source>
        <translation>Exportar historial de transacciones</translation>
    </message>
    <message>
        <source>Comma separated file (*.csv)</source>
        <translation>Archivo separado por comas (*.csv)</translation>
    </message>
    <message>
        <source>Exporting Successful</source>
        <translation>Exportación correcta</translation>
    </message>
    <message>
        <source>The transaction history was successfully saved to %1.</source>
        <translation>El historial de transacciones se guardó en %1.</translation>
    </message>
    <message>
        <source>Exporting Failed</source>
        <translation>Error al exportar</translation>
    </message>
    <message>
        <source>There was an error trying to save the transaction history to %1.</source>
        <translation>No se pudo guardar el historial de transacciones en %1.</translation>
    </message>
</context>
<context>
    <name>TransactionsPage</name>
    <message>
        <source>HISTORY</source>
        <translation>HISTORIAL</translation>
    </message>
    <message>
        <source>&amp;Export</source>
        <translation>E&amp;xportar</translation>
    </message>
    <message>
        <source>Export the data in the current tab to a file</source>
        <translation>Exportar los datos de esta pestaña a un archivo</translation>
    </message>
    <message>
        <source>Selected amount:</source>
        <translation>Importe seleccionado:</translation>
    </message>
</context>
<context>
    <name>UnitDisplayStatusBarControl</name>
    <message>
        <source>Unit to show amounts in. Click to select another unit.</source>
        <translation>Unidad de los importes. Haga clic para elegir otra.</translation>
    </message>
</context>
<context>
    <name>WalletFrame</name>
    <message>
        <source>No wallet has been loaded.</source>
        <translation>No se ha cargado ningún monedero.</translation>
    </message>
</context>
<context>
    <name>WalletModel</name>
    <message>
        <source>Wallet</source>
        <translation>Monedero</translation>
    </message>
    <message>
        <source>QuickTX doesn&apos;t support sending values that high yet. Transactions are currently limited to %1 VRX.</source>
        <translation>QuickTX aún no admite importes tan altos. Las transacciones están limitadas actualmente a %1 VRX.</translation>
    </message>
    <message>
        <source>The change could not be stored in the wallet: the disk may be full.</source>
        <translation>No se pudo guardar el cambio en el monedero: puede que el disco esté lleno.</translation>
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
        <translation>Fecha: %1
Importe: %2
Tipo: %3
Dirección: %4
</translation>
    </message>
    <message>
        <source>Incoming transaction</source>
        <translation>Transacción entrante</translation>
    </message>
    <message>
        <source>Sent MultiSend transaction</source>
        <translation>Transacción MultiSend enviada</translation>
    </message>
    <message>
        <source>Sent transaction</source>
        <translation>Transacción enviada</translation>
    </message>
    <message>
        <source>Backup Wallet</source>
        <translation>Copia de seguridad del monedero</translation>
    </message>
    <message>
        <source>Wallet Data (*.dat)</source>
        <translation>Datos del monedero (*.dat)</translation>
    </message>
    <message>
        <source>Backup Successful</source>
        <translation>Copia de seguridad correcta</translation>
    </message>
    <message>
        <source>The wallet data was successfully saved to %1.</source>
        <translation>Los datos del monedero se han guardado en %1.</translation>
    </message>
    <message>
        <source>Backup Failed</source>
        <translation>Error en la copia de seguridad</translation>
    </message>
    <message>
        <source>There was an error trying to save the wallet data to %1.</source>
        <translation>No se han podido guardar los datos del monedero en %1.</translation>
    </message>
</context>
<context>
    <name>varnex-core</name>
    <message>
        <source>Importing...</source>
        <translation>Importando…</translation>
    </message>
    <message>
        <source>Verifying blocks...</source>
        <translation>Verificando bloques…</translation>
    </message>
    <message>
        <source>Invalid %s: %s</source>
        <translation>No válido: %s: %s</translation>
    </message>
    <message>
        <source>Invalid private key.</source>
        <translation>Clave privada no válida.</translation>
    </message>
    <message>
        <source>Could not parse masternode.conf</source>
        <translation>No se puede leer masternode.conf</translation>
    </message>
    <message>
        <source>Line: %d</source>
        <translation>Línea: %d</translation>
    </message>
    <message>
        <source>Loading addresses...</source>
        <translation>Cargando direcciones…</translation>
    </message>
    <message>
        <source>Warning: Please check that your computer&apos;s date and time are correct! If your clock is wrong Varnex Core will not work properly.</source>
        <translation>Aviso: ¡compruebe la fecha y la hora de su equipo! Si el reloj no es correcto, Varnex Core no funcionará bien.</translation>
    </message>
    <message>
        <source>Warning</source>
        <translation>Aviso</translation>
    </message>
    <message>
        <source>Unable to bind to %s on this computer. Varnex Core is probably already running.</source>
        <translation>No se puede usar %s en este equipo. Probablemente Varnex Core ya se está ejecutando.</translation>
    </message>
    <message>
        <source>Unable to bind to %s on this computer (bind returned error %s)</source>
        <translation>No se puede usar %s en este equipo (error: %s)</translation>
    </message>
    <message>
        <source>Error: Listening for incoming connections failed (listen returned error %s)</source>
        <translation>Error: no se pueden esperar conexiones entrantes (%s)</translation>
    </message>
    <message>
        <source>%s, a part of the block chain, cannot be opened: %s</source>
        <translation>No se puede abrir %s, una parte de la cadena de bloques: %s</translation>
    </message>
    <message>
        <source>Loading block index...</source>
        <translation>Cargando el índice de bloques…</translation>
    </message>
    <message>
        <source>Error loading block database</source>
        <translation>Error al cargar la base de datos de bloques</translation>
    </message>
    <message>
        <source>Incorrect or no genesis block found. Wrong datadir for network?</source>
        <translation>El primer bloque falta o no es el correcto. ¿Es la carpeta de datos de otra red?</translation>
    </message>
    <message>
        <source>Error initializing block database</source>
        <translation>Error al inicializar la base de datos de bloques</translation>
    </message>
    <message>
        <source>You need to rebuild the database using -reindex to change -txindex</source>
        <translation>Para cambiar -txindex hay que reconstruir la base de datos con -reindex</translation>
    </message>
    <message>
        <source>Corrupted block database detected</source>
        <translation>La base de datos de bloques está dañada</translation>
    </message>
    <message>
        <source>Error opening block database</source>
        <translation>Error al abrir la base de datos de bloques</translation>
    </message>
    <message>
        <source>Do you want to rebuild the block database now?</source>
        <translation>¿Quiere reconstruir ahora la base de datos de bloques?</translation>
    </message>
    <message>
        <source>Start once with -reindex to rebuild it.</source>
        <translation>Inicie una vez con -reindex para reconstruirla.</translation>
    </message>
    <message>
        <source>Preparing for resync...</source>
        <translation>Preparando la resincronización…</translation>
    </message>
    <message>
        <source>ZeroMQ notifications are not sent. The reason stands in debug.log.</source>
        <translation>No se envían notificaciones ZeroMQ. El motivo está en debug.log.</translation>
    </message>
    <message>
        <source>Error</source>
        <translation>Error</translation>
    </message>
    <message>
        <source>Information</source>
        <translation>Información</translation>
    </message>
    <message>
        <source>Unable to sign spork message, wrong key?</source>
        <translation>No se puede firmar un mensaje spork. ¿Clave equivocada?</translation>
    </message>
    <message>
        <source>Loading sporks...</source>
        <translation>Cargando sporks…</translation>
    </message>
    <message>
        <source>Loading masternode cache...</source>
        <translation>Cargando masternodes…</translation>
    </message>
    <message>
        <source>You must specify a masternodeprivkey in the configuration. Please see documentation for help.</source>
        <translation>Falta masternodeprivkey en la configuración. Consulte la documentación.</translation>
    </message>
    <message>
        <source>Invalid masternodeprivkey. Please see documenation.</source>
        <translation>masternodeprivkey no es válido. Consulte la documentación.</translation>
    </message>
    <message>
        <source>Unknown network specified in -onlynet: &apos;%s&apos;</source>
        <translation>Red desconocida en -onlynet: «%s»</translation>
    </message>
    <message>
        <source>Invalid netmask specified in -whitelist: &apos;%s&apos;</source>
        <translation>Máscara de red no válida en -whitelist: «%s»</translation>
    </message>
    <message>
        <source>Lookup(): Invalid -proxy address or hostname: &apos;%s&apos;</source>
        <translation>No se encuentra la dirección de -proxy: «%s»</translation>
    </message>
    <message>
        <source>isValid(): Invalid -proxy address or hostname: &apos;%s&apos;</source>
        <translation>Dirección no válida en -proxy: «%s»</translation>
    </message>
    <message>
        <source>Invalid -onion address or hostname: &apos;%s&apos;</source>
        <translation>Dirección no válida en -onion: «%s»</translation>
    </message>
    <message>
        <source>Cannot resolve -bind address: &apos;%s&apos;</source>
        <translation>No se encuentra la dirección de -bind: «%s»</translation>
    </message>
    <message>
        <source>Cannot resolve -whitebind address: &apos;%s&apos;</source>
        <translation>No se encuentra la dirección de -whitebind: «%s»</translation>
    </message>
    <message>
        <source>Need to specify a port with -whitebind: &apos;%s&apos;</source>
        <translation>-whitebind necesita un puerto: «%s»</translation>
    </message>
    <message>
        <source>Failed to listen on any port. Use -listen=0 if you want this.</source>
        <translation>No se puede abrir ningún puerto. Use -listen=0 si es lo que quiere.</translation>
    </message>
    <message>
        <source>Cannot resolve -externalip address: &apos;%s&apos;</source>
        <translation>No se encuentra la dirección de -externalip: «%s»</translation>
    </message>
    <message>
        <source>Connecting only to the %u addresses that -connect names.</source>
        <translation>Solo se conecta con las %u direcciones que indica -connect.</translation>
    </message>
    <message>
        <source>Connecting only to the %u addresses that -connect names, and listening to nobody.</source>
        <translation>Solo se conecta con las %u direcciones que indica -connect, sin conexiones entrantes.</translation>
    </message>
    <message>
        <source>Done loading</source>
        <translation>Carga terminada</translation>
    </message>
    <message>
        <source>Invalid amount for -minrelaytxfee=&lt;amount&gt;: &apos;%s&apos;</source>
        <translation>Importe no válido para -minrelaytxfee=&lt;importe&gt;: «%s»</translation>
    </message>
    <message>
        <source>Warning: Unsupported argument -debugnet ignored, use -debug=net.</source>
        <translation>Aviso: -debugnet ya no existe y se ignora. Use -debug=net.</translation>
    </message>
    <message>
        <source>Error: Unsupported argument -socks found. Setting SOCKS version isn&apos;t possible anymore, only SOCKS5 proxies are supported.</source>
        <translation>Error: -socks ya no existe. No se puede elegir la versión de SOCKS; solo se admiten proxies SOCKS5.</translation>
    </message>
    <message>
        <source>Error: Unsupported argument -tor found, use -onion.</source>
        <translation>Error: -tor ya no existe. Use -onion.</translation>
    </message>
    <message>
        <source>Error: Unsupported argument -checklevel found.</source>
        <translation>Error: -checklevel ya no existe.</translation>
    </message>
    <message>
        <source>Warning: Unsupported argument -benchmark ignored, use -debug=bench.</source>
        <translation>Aviso: -benchmark ya no existe y se ignora. Use -debug=bench.</translation>
    </message>
    <message>
        <source>Not enough file descriptors available.</source>
        <translation>No se pueden abrir suficientes archivos.</translation>
    </message>
    <message>
        <source>%s takes a number: &apos;%s&apos; counts as %d.</source>
        <translation>%s necesita un número: «%s» cuenta como %d.</translation>
    </message>
    <message>
        <source>Waiting for another program to let go of the data directory...</source>
        <translation>Otro programa usa todavía la carpeta de datos. Espere, por favor…</translation>
    </message>
    <message>
        <source>Initialization sanity check failed. Varnex Core is shutting down.</source>
        <translation>Las comprobaciones del inicio han fallado. Varnex Core se cierra.</translation>
    </message>
    <message>
        <source>Cannot write to data directory %s: %s</source>
        <translation>No se puede escribir en la carpeta de datos %s: %s</translation>
    </message>
    <message>
        <source>Cannot obtain a lock on data directory %s. Varnex Core is probably already running.</source>
        <translation>La carpeta de datos %s está en uso. Probablemente Varnex Core ya se está ejecutando.</translation>
    </message>
    <message>
        <source>Stop it first, or name another directory with -datadir.</source>
        <translation>Ciérrelo primero o indique otra carpeta con -datadir.</translation>
    </message>
    <message>
        <source>A fatal error occurred. Varnex can no longer continue safely and will quit.</source>
        <translation>Se ha producido un error grave. Varnex no puede continuar con seguridad y se cerrará.</translation>
    </message>
    <message>
        <source>Zapping all transactions from wallet...</source>
        <translation>Eliminando todas las transacciones del monedero…</translation>
    </message>
    <message>
        <source>Error loading wallet.dat: Wallet corrupted</source>
        <translation>Error al cargar wallet.dat: el monedero está dañado</translation>
    </message>
    <message>
        <source>Warning: the notes on your transactions could not be kept.</source>
        <translation>Aviso: no se han podido conservar las notas de sus transacciones.</translation>
    </message>
    <message>
        <source>Loading wallet...</source>
        <translation>Cargando el monedero…</translation>
    </message>
    <message>
        <source>Warning: %u keys are missing in wallet.dat, and the coins that were paid to them. Transactions or address book entries might be missing, too.</source>
        <translation>Aviso: faltan %u claves en wallet.dat y las monedas que se les pagaron. También pueden faltar transacciones o entradas de la libreta de direcciones.</translation>
    </message>
    <message>
        <source>Warning: error reading wallet.dat! All keys read correctly, but transaction data or address book entries might be missing or incorrect.</source>
        <translation>Aviso: ¡error al leer wallet.dat! Todas las claves se han leído bien, pero pueden faltar transacciones o entradas de la libreta de direcciones, o ser incorrectas.</translation>
    </message>
    <message>
        <source>Error loading wallet.dat: Wallet corrupted.</source>
        <translation>Error al cargar wallet.dat: el monedero está dañado.</translation>
    </message>
    <message>
        <source>Error loading wallet.dat: Wallet requires newer version of Varnex Core</source>
        <translation>Error al cargar wallet.dat: el monedero requiere una versión más reciente de Varnex Core</translation>
    </message>
    <message>
        <source>Wallet needed to be rewritten: restart Varnex Core to complete</source>
        <translation>Ha sido necesario reescribir el monedero: reinicie Varnex Core para terminar</translation>
    </message>
    <message>
        <source>Error loading wallet.dat</source>
        <translation>Error al cargar wallet.dat</translation>
    </message>
    <message>
        <source>Cannot downgrade wallet</source>
        <translation>No se puede pasar el monedero a una versión anterior</translation>
    </message>
    <message>
        <source>Cannot write default address</source>
        <translation>No se puede guardar la dirección predeterminada</translation>
    </message>
    <message>
        <source>Rescanning...</source>
        <translation>Volviendo a examinar los bloques…</translation>
    </message>
    <message>
        <source>Warning: the wallet could not read all blocks. Transactions might be missing.</source>
        <translation>Aviso: el monedero no ha podido leer todos los bloques. Pueden faltar transacciones.</translation>
    </message>
    <message>
        <source>Wallet %s resides outside data directory %s</source>
        <translation>El monedero %s no está en la carpeta de datos %s</translation>
    </message>
    <message>
        <source>Invalid amount for -mintxfee=&lt;amount&gt;: &apos;%s&apos;</source>
        <translation>Importe no válido para -mintxfee=&lt;importe&gt;: «%s»</translation>
    </message>
    <message>
        <source>Invalid amount for -paytxfee=&lt;amount&gt;: &apos;%s&apos;</source>
        <translation>Importe no válido para -paytxfee=&lt;importe&gt;: «%s»</translation>
    </message>
    <message>
        <source>Warning: -paytxfee is set very high! This is the transaction fee you will pay if you send a transaction.</source>
        <translation>Aviso: ¡-paytxfee es muy alto! Es la comisión que pagará por cada envío.</translation>
    </message>
    <message>
        <source>Invalid amount for -paytxfee=&lt;amount&gt;: &apos;%s&apos; (must be at least %s)</source>
        <translation>Importe no válido para -paytxfee=&lt;importe&gt;: «%s» (al menos %s)</translation>
    </message>
    <message>
        <source>Invalid amount for -maxtxfee=&lt;amount&gt;: &apos;%s&apos;</source>
        <translation>Importe no válido para -maxtxfee=&lt;importe&gt;: «%s»</translation>
    </message>
    <message>
        <source>Warning: -maxtxfee is set very high! Fees this large could be paid on a single transaction.</source>
        <translation>Aviso: ¡-maxtxfee es muy alto! Un solo envío podría costar tanto.</translation>
    </message>
    <message>
        <source>Invalid amount for -maxtxfee=&lt;amount&gt;: &apos;%s&apos; (must be at least the minrelay fee of %s to prevent stuck transactions)</source>
        <translation>Importe no válido para -maxtxfee=&lt;importe&gt;: «%s» (al menos %s; si no, nadie transmite las transacciones)</translation>
    </message>
    <message>
        <source>Invalid amount for -reservebalance=&lt;amount&gt;</source>
        <translation>Importe no válido para -reservebalance=&lt;importe&gt;</translation>
    </message>
    <message>
        <source>Error: A fatal internal error occured, see debug.log for details</source>
        <translation>Error: se ha producido un error interno grave; vea debug.log</translation>
    </message>
    <message>
        <source>Could not parse -rpcbind value %s as network address</source>
        <translation>-rpcbind=%s no es una dirección de red</translation>
    </message>
    <message>
        <source>An error occurred while setting up the RPC address %s port %u for listening: %s</source>
        <translation>No se pueden esperar conexiones en la dirección RPC %s, puerto %u: %s</translation>
    </message>
    <message>
        <source>Choose another port with -rpcport.</source>
        <translation>Elija otro puerto con -rpcport.</translation>
    </message>
    <message>
        <source>Warning: This version is obsolete, upgrade required!</source>
        <translation>Aviso: ¡esta versión está obsoleta y hay que actualizarla!</translation>
    </message>
    <message>
        <source>Error reading from database, shutting down.</source>
        <translation>Error al leer la base de datos. El programa se cierra.</translation>
    </message>
    <message>
        <source>Warning: The network does not appear to fully agree! Some miners appear to be experiencing issues.</source>
        <translation>Aviso: ¡la red no parece estar de acuerdo del todo! Algunos mineros parecen tener problemas.</translation>
    </message>
    <message>
        <source>Warning: We do not appear to fully agree with our peers! You may need to upgrade, or other nodes may need to upgrade.</source>
        <translation>Aviso: ¡este nodo no parece estar de acuerdo con los demás! Puede que usted deba actualizar, o los demás nodos.</translation>
    </message>
    <message>
        <source>A database is damaged. Start once with -reindex to rebuild it.</source>
        <translation>Una base de datos está dañada. Inicie una vez con -reindex para reconstruirla.</translation>
    </message>
    <message>
        <source>Error: Disk space is low! Make room in %s</source>
        <translation>Error: ¡queda poco espacio en el disco! Haga sitio en %s</translation>
    </message>
    <message>
        <source>Insufficient funds.</source>
        <translation>Fondos insuficientes.</translation>
    </message>
    <message>
        <source>Unable to locate enough funds for this transaction that are not equal 25000 VRX.</source>
        <translation>No hay fondos suficientes para esta transacción sin contar las monedas de 25000 VRX.</translation>
    </message>
    <message>
        <source>QuickTX requires inputs with at least 6 confirmations, you might need to wait a few minutes and try again.</source>
        <translation>QuickTX necesita monedas con al menos 6 confirmaciones. Inténtelo de nuevo dentro de unos minutos.</translation>
    </message>
    <message>
        <source>Other coins are held by payments that are in no block yet. If these never will be, start once with -zapwallettxes=1.</source>
        <translation>Otras monedas están retenidas por pagos que aún no están en ningún bloque. Si nunca lo estarán, inicie una vez con -zapwallettxes=1.</translation>
    </message>
    <message>
        <source>Transaction amounts must be positive</source>
        <translation>Los importes deben ser positivos</translation>
    </message>
    <message>
        <source>Transaction too large</source>
        <translation>La transacción es demasiado grande</translation>
    </message>
    <message>
        <source>Transaction amount too small</source>
        <translation>El importe es demasiado pequeño</translation>
    </message>
    <message>
        <source>Keypool ran out, please call keypoolrefill first</source>
        <translation>La reserva de claves está vacía. Llame primero a keypoolrefill</translation>
    </message>
    <message>
        <source>Signing transaction failed</source>
        <translation>No se ha podido firmar la transacción</translation>
    </message>
    <message>
        <source>Transaction too large for fee policy</source>
        <translation>La transacción es demasiado grande para la comisión permitida</translation>
    </message>
    <message>
        <source>The payment has been sent before</source>
        <translation>Este pago ya se ha enviado</translation>
    </message>
    <message>
        <source>One of the coins is being staked at this moment: please try again</source>
        <translation>Una de las monedas se está usando como participación. Inténtelo de nuevo</translation>
    </message>
    <message>
        <source>The payment cannot be written to the wallet: the disk may be full</source>
        <translation>No se puede guardar el pago en el monedero: puede que el disco esté lleno</translation>
    </message>
    <message>
        <source>Some of the coins in your wallet may be spent already, such as if you used a copy of wallet.dat and coins were spent in the copy but not marked as spent here</source>
        <translation>Puede que algunas monedas de su monedero ya se hayan gastado, por ejemplo con una copia de wallet.dat, sin que este monedero lo sepa</translation>
    </message>
    <message>
        <source>The payment is sent, but the disk may have failed to store it. Look after the disk before you start again.</source>
        <translation>El pago se ha enviado, pero puede que el disco no lo haya guardado. Compruebe el disco antes de volver a iniciar.</translation>
    </message>
    <message>
        <source>Loading wallet... (%3.2f %%)</source>
        <translation>Cargando el monedero… (%3.2f %%)</translation>
    </message>
    <message>
        <source>The newest backup is %s.</source>
        <translation>La copia de seguridad más reciente es %s.</translation>
    </message>
    <message>
        <source>The newest backup of the wallet that was lost is %s.</source>
        <translation>La copia de seguridad más reciente del monedero perdido es %s.</translation>
    </message>
    <message>
        <source>The keys of these addresses are damaged in the wallet&apos;s file. What was paid to them can only be spent with a backup of the wallet. Use them no more:</source>
        <translation>Las claves de estas direcciones están dañadas en el archivo del monedero. Lo que se les pagó solo se puede gastar con una copia de seguridad del monedero. No las use más:</translation>
    </message>
    <message>
        <source>The wallet is encrypted, but its old file could not be replaced: it may still hold keys in the clear.</source>
        <translation>El monedero está cifrado, pero no se ha podido reemplazar su archivo antiguo: puede contener todavía claves sin cifrar.</translation>
    </message>
    <message>
        <source>Older copies of the wallet, also those in the folder &quot;backups&quot;, still hold its keys in the clear. Delete them once you have a new backup.</source>
        <translation>Las copias antiguas del monedero, también las de la carpeta «backups», contienen todavía sus claves sin cifrar. Bórrelas cuando tenga una copia de seguridad nueva.</translation>
    </message>
    <message>
        <source>The wallet %s is a link to %s, which is missing. Perhaps its disk is not mounted.</source>
        <translation>El monedero %s es un enlace a %s, que falta. Puede que su disco no esté montado.</translation>
    </message>
    <message>
        <source>The wallet %s cannot be opened: %s</source>
        <translation>No se puede abrir el monedero %s: %s</translation>
    </message>
    <message>
        <source>The wallet %s is in use by another program.</source>
        <translation>Otro programa está usando el monedero %s.</translation>
    </message>
    <message>
        <source>Verifying wallet...</source>
        <translation>Verificando el monedero…</translation>
    </message>
    <message>
        <source>Error initializing wallet database environment %s!</source>
        <translation>¡Error al inicializar la base de datos del monedero %s!</translation>
    </message>
    <message>
        <source>Warning: %s is missing, so a new wallet begins. It has none of your old coins.</source>
        <translation>Aviso: falta %s, así que se crea un monedero nuevo. No contiene ninguna de sus monedas anteriores.</translation>
    </message>
    <message>
        <source>wallet.dat corrupt, salvage failed.</source>
        <translation>wallet.dat está dañado y no se ha podido recuperar.</translation>
    </message>
    <message>
        <source>Warning: wallet.dat corrupt, data salvaged! Original wallet.dat saved as %s; if your balance or transactions are incorrect you should restore from a backup.</source>
        <translation>Aviso: ¡wallet.dat estaba dañado y se han recuperado los datos! El archivo original se ha guardado como %s. Si su saldo o sus transacciones no son correctos, restaure una copia de seguridad.</translation>
    </message>
    <message>
        <source>Loading budget cache...</source>
        <translation>Cargando los presupuestos…</translation>
    </message>
    <message>
        <source>Loading community cache...</source>
        <translation>Cargando las votaciones…</translation>
    </message>
    <message>
        <source>Loading masternode payment cache...</source>
        <translation>Cargando los pagos a masternodes…</translation>
    </message>
</context>
</TS>
