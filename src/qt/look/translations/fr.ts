<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="fr" sourcelanguage="en">
<context>
    <name>AddressBookPage</name>
    <message>
        <source>Right-click to edit address or label</source>
        <translation>Clic droit pour modifier l&apos;adresse ou l&apos;étiquette</translation>
    </message>
    <message>
        <source>Create a new address</source>
        <translation>Créer une nouvelle adresse</translation>
    </message>
    <message>
        <source>&amp;New</source>
        <translation>&amp;Nouvelle</translation>
    </message>
    <message>
        <source>Copy the currently selected address to the system clipboard</source>
        <translation>Copier l&apos;adresse choisie dans le presse-papiers</translation>
    </message>
    <message>
        <source>&amp;Copy</source>
        <translation>&amp;Copier</translation>
    </message>
    <message>
        <source>Delete the currently selected address from the list</source>
        <translation>Supprimer l&apos;adresse choisie de la liste</translation>
    </message>
    <message>
        <source>&amp;Delete</source>
        <translation>&amp;Supprimer</translation>
    </message>
    <message>
        <source>Export the data in the current tab to a file</source>
        <translation>Exporter les données de cet onglet vers un fichier</translation>
    </message>
    <message>
        <source>&amp;Export</source>
        <translation>E&amp;xporter</translation>
    </message>
    <message>
        <source>C&amp;lose</source>
        <translation>&amp;Fermer</translation>
    </message>
    <message>
        <source>These are your VRX addresses for sending payments. Always check the amount and the receiving address before sending coins.</source>
        <translation>Voici les adresses VRX que vous payez. Vérifiez toujours le montant et l&apos;adresse du destinataire avant d&apos;envoyer des pièces.</translation>
    </message>
    <message>
        <source>These are your VRX addresses for receiving payments. It is recommended to use a new receiving address for each transaction.</source>
        <translation>Voici vos adresses VRX pour recevoir des paiements. Il est conseillé d&apos;en utiliser une nouvelle pour chaque transaction.</translation>
    </message>
    <message>
        <source>Sending addresses</source>
        <translation>Adresses d&apos;envoi</translation>
    </message>
    <message>
        <source>Receiving addresses</source>
        <translation>Adresses de réception</translation>
    </message>
    <message>
        <source>Choose the address to send coins to</source>
        <translation>Choisissez l&apos;adresse à payer</translation>
    </message>
    <message>
        <source>Choose the address to receive coins with</source>
        <translation>Choisissez l&apos;adresse où recevoir des pièces</translation>
    </message>
    <message>
        <source>C&amp;hoose</source>
        <translation>Ch&amp;oisir</translation>
    </message>
    <message>
        <source>&amp;Copy Address</source>
        <translation>&amp;Copier l&apos;adresse</translation>
    </message>
    <message>
        <source>Copy &amp;Label</source>
        <translation>Copier l&apos;é&amp;tiquette</translation>
    </message>
    <message>
        <source>&amp;Edit</source>
        <translation>&amp;Modifier</translation>
    </message>
    <message>
        <source>Export Address List</source>
        <translation>Exporter la liste d&apos;adresses</translation>
    </message>
    <message>
        <source>Comma separated file (*.csv)</source>
        <translation>Fichier séparé par des virgules (*.csv)</translation>
    </message>
    <message>
        <source>Exporting Failed</source>
        <translation>Échec de l&apos;exportation</translation>
    </message>
    <message>
        <source>There was an error trying to save the address list to %1. Please try again.</source>
        <translation>La liste d&apos;adresses n&apos;a pas pu être enregistrée dans %1. Veuillez réessayer.</translation>
    </message>
</context>
<context>
    <name>AddressTableModel</name>
    <message>
        <source>(no label)</source>
        <translation>(aucune étiquette)</translation>
    </message>
    <message>
        <source>Label</source>
        <translation>Étiquette</translation>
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
        <translation>Phrase de passe</translation>
    </message>
    <message>
        <source>New passphrase</source>
        <translation>Nouvelle phrase de passe</translation>
    </message>
    <message>
        <source>Repeat new passphrase</source>
        <translation>Répéter la nouvelle phrase de passe</translation>
    </message>
    <message>
        <source>Serves to disable the trivial sendmoney when OS account compromised. Provides no real security.</source>
        <translation>Empêche les envois les plus simples si votre compte d&apos;utilisateur est compromis. N&apos;apporte pas de vraie sécurité.</translation>
    </message>
    <message>
        <source>For staking only</source>
        <translation>Pour le staking seulement</translation>
    </message>
    <message>
        <source>Encrypt wallet</source>
        <translation>Chiffrer le portefeuille</translation>
    </message>
    <message>
        <source>Enter the new passphrase to the wallet.&lt;br/&gt;Please use a passphrase of &lt;b&gt;ten or more random characters&lt;/b&gt;, or &lt;b&gt;eight or more words&lt;/b&gt;.</source>
        <translation>Saisissez la nouvelle phrase de passe du portefeuille.&lt;br/&gt;Utilisez &lt;b&gt;au moins dix caractères aléatoires&lt;/b&gt; ou &lt;b&gt;au moins huit mots&lt;/b&gt;.</translation>
    </message>
    <message>
        <source>Unlock wallet</source>
        <translation>Déverrouiller le portefeuille</translation>
    </message>
    <message>
        <source>This operation needs your wallet passphrase to unlock the wallet.</source>
        <translation>Cette opération demande votre phrase de passe pour déverrouiller le portefeuille.</translation>
    </message>
    <message>
        <source>Change passphrase</source>
        <translation>Changer la phrase de passe</translation>
    </message>
    <message>
        <source>Enter the old and new passphrase to the wallet.</source>
        <translation>Saisissez l&apos;ancienne et la nouvelle phrase de passe du portefeuille.</translation>
    </message>
    <message>
        <source>Wallet encryption failed</source>
        <translation>Échec du chiffrement du portefeuille</translation>
    </message>
    <message>
        <source>The supplied passphrases do not match.</source>
        <translation>Les phrases de passe ne sont pas identiques.</translation>
    </message>
    <message>
        <source>Warning: If you encrypt your wallet and lose your passphrase, you will &lt;b&gt;LOSE ALL OF YOUR VRX&lt;/b&gt;!</source>
        <translation>Attention : si vous chiffrez votre portefeuille et perdez votre phrase de passe, vous &lt;b&gt;PERDREZ TOUS VOS VRX&lt;/b&gt; !</translation>
    </message>
    <message>
        <source>Are you sure you wish to encrypt your wallet?</source>
        <translation>Voulez-vous vraiment chiffrer votre portefeuille ?</translation>
    </message>
    <message>
        <source>Confirm wallet encryption</source>
        <translation>Confirmer le chiffrement</translation>
    </message>
    <message>
        <source>Wallet encryption failed due to an internal error. Your wallet was not encrypted.</source>
        <translation>Une erreur interne est survenue. Votre portefeuille n&apos;a pas été chiffré.</translation>
    </message>
    <message>
        <source>Varnex will close now to finish the encryption process. Remember that encrypting your wallet cannot fully protect your VRXs from being stolen by malware infecting your computer.</source>
        <translation>Varnex va maintenant se fermer pour terminer le chiffrement. Un portefeuille chiffré ne protège pas entièrement vos VRX contre un logiciel malveillant sur votre ordinateur.</translation>
    </message>
    <message>
        <source>Wallet encrypted</source>
        <translation>Portefeuille chiffré</translation>
    </message>
    <message>
        <source>Wallet unlock failed</source>
        <translation>Échec du déverrouillage du portefeuille</translation>
    </message>
    <message>
        <source>The passphrase entered for the wallet decryption was incorrect.</source>
        <translation>La phrase de passe est incorrecte.</translation>
    </message>
    <message>
        <source>Wallet passphrase was successfully changed.</source>
        <translation>La phrase de passe du portefeuille a été changée.</translation>
    </message>
    <message>
        <source>Warning: The Caps Lock key is on!</source>
        <translation>Attention : la touche Verr. Maj. est activée !</translation>
    </message>
</context>
<context>
    <name>Bip38ToolDialog</name>
    <message>
        <source>BIP 38 Tool</source>
        <translation>Outil BIP 38</translation>
    </message>
    <message>
        <source>&amp;BIP 38 Encrypt</source>
        <translation>Chiffrer en &amp;BIP 38</translation>
    </message>
    <message>
        <source>Enter a VRX Address that you would like to encrypt using BIP 38. Enter a passphrase in the middle box. Press encrypt to compute the encrypted private key.</source>
        <translation>Saisissez l&apos;adresse VRX dont vous voulez chiffrer la clé selon BIP 38, et une phrase secrète dans le champ du milieu. Le bouton ci-dessous calcule alors la clé privée chiffrée.</translation>
    </message>
    <message>
        <source>Address:</source>
        <translation>Adresse :</translation>
    </message>
    <message>
        <source>The VRX address to encrypt</source>
        <translation>L&apos;adresse VRX dont la clé sera chiffrée</translation>
    </message>
    <message>
        <source>Choose previously used address</source>
        <translation>Choisir une adresse déjà utilisée</translation>
    </message>
    <message>
        <source>Paste address from clipboard</source>
        <translation>Coller l&apos;adresse du presse-papiers</translation>
    </message>
    <message>
        <source>Passphrase: </source>
        <translation>Phrase secrète : </translation>
    </message>
    <message>
        <source>Encrypted Key:</source>
        <translation>Clé chiffrée :</translation>
    </message>
    <message>
        <source>Encrypt the private key for this VRX address</source>
        <translation>Chiffrer la clé privée de cette adresse VRX</translation>
    </message>
    <message>
        <source>Encrypt &amp;Key</source>
        <translation>&amp;Chiffrer la clé</translation>
    </message>
    <message>
        <source>Reset all fields</source>
        <translation>Vider tous les champs</translation>
    </message>
    <message>
        <source>C&amp;lear All</source>
        <translation>Tout &amp;effacer</translation>
    </message>
    <message>
        <source>BIP 38 &amp;Decrypt</source>
        <translation>&amp;Déchiffrer du BIP 38</translation>
    </message>
    <message>
        <source>Enter the BIP 38 encrypted private key. Enter the passphrase in the middle box. Click Decrypt Key to compute the private key. After the key is decrypted, clicking &apos;Import Address&apos; will add this private key to the wallet.</source>
        <translation>Saisissez la clé privée chiffrée selon BIP 38, et la phrase secrète dans le champ du milieu. « Déchiffrer la clé » calcule la clé privée. « Importer l&apos;adresse » l&apos;ajoute ensuite au portefeuille.</translation>
    </message>
    <message>
        <source>The encrypted private key</source>
        <translation>La clé privée chiffrée</translation>
    </message>
    <message>
        <source>Decrypt the entered key using the passphrase</source>
        <translation>Déchiffrer la clé saisie avec la phrase secrète</translation>
    </message>
    <message>
        <source>Decrypt &amp;Key</source>
        <translation>Déc&amp;hiffrer la clé</translation>
    </message>
    <message>
        <source>Decrypted Key:</source>
        <translation>Clé déchiffrée :</translation>
    </message>
    <message>
        <source>Import Address</source>
        <translation>Importer l&apos;adresse</translation>
    </message>
    <message>
        <source>Click &quot;Decrypt Key&quot; to compute key</source>
        <translation>« Déchiffrer la clé » calcule la clé</translation>
    </message>
    <message>
        <source>The entered passphrase is invalid. </source>
        <translation>La phrase secrète n&apos;est pas valable. </translation>
    </message>
    <message>
        <source>%1 is not valid</source>
        <translation>%1 n&apos;est pas permis</translation>
    </message>
    <message>
        <source>Allowed: 0-9,a-z,A-Z,</source>
        <translation>Permis : 0-9,a-z,A-Z,</translation>
    </message>
    <message>
        <source>The entered address is invalid.</source>
        <translation>L&apos;adresse n&apos;est pas valable.</translation>
    </message>
    <message>
        <source>Please check the address and try again.</source>
        <translation>Vérifiez l&apos;adresse et réessayez.</translation>
    </message>
    <message>
        <source>The entered address does not refer to a key.</source>
        <translation>Cette adresse n&apos;est pas celle d&apos;une clé.</translation>
    </message>
    <message>
        <source>Wallet unlock was cancelled.</source>
        <translation>Le portefeuille n&apos;a pas été déverrouillé.</translation>
    </message>
    <message>
        <source>Private key for the entered address is not available.</source>
        <translation>La clé privée de cette adresse n&apos;est pas disponible.</translation>
    </message>
    <message>
        <source>Failed to decrypt.</source>
        <translation>Échec du déchiffrement.</translation>
    </message>
    <message>
        <source>Please check the key and passphrase and try again.</source>
        <translation>Vérifiez la clé et la phrase secrète et réessayez.</translation>
    </message>
    <message>
        <source>Data Not Valid.</source>
        <translation>Données non valables.</translation>
    </message>
    <message>
        <source>Please try again.</source>
        <translation>Veuillez réessayer.</translation>
    </message>
    <message>
        <source>Please wait while key is imported</source>
        <translation>Veuillez patienter pendant l&apos;importation de la clé</translation>
    </message>
    <message>
        <source>Successfully Added Private Key To Wallet</source>
        <translation>La clé privée est maintenant dans le portefeuille</translation>
    </message>
    <message>
        <source>Key Already Held By Wallet</source>
        <translation>Le portefeuille a déjà cette clé</translation>
    </message>
    <message>
        <source>Error Adding Key To Wallet</source>
        <translation>La clé n&apos;a pas pu être ajoutée au portefeuille</translation>
    </message>
    <message>
        <source>The key is in the wallet, but some of its transactions may be missing. The next start looks for them again.</source>
        <translation>La clé est dans le portefeuille, mais certaines de ses transactions peuvent manquer. Le prochain démarrage les cherchera de nouveau.</translation>
    </message>
</context>
<context>
    <name>BlockExplorer</name>
    <message>
        <source>Blockchain Explorer</source>
        <translation>Explorateur de blocs</translation>
    </message>
    <message>
        <source>Back</source>
        <translation>Précédent</translation>
    </message>
    <message>
        <source>Forward</source>
        <translation>Suivant</translation>
    </message>
    <message>
        <source>Address / Block / Transaction</source>
        <translation>Adresse / Bloc / Transaction</translation>
    </message>
    <message>
        <source>Search</source>
        <translation>Chercher</translation>
    </message>
    <message>
        <source>Not all transactions will be shown. To view all transactions you need to set txindex=1 in the configuration file (varnex.conf).</source>
        <translation>Toutes les transactions ne seront pas montrées. Pour les voir toutes, mettez txindex=1 dans le fichier de configuration (varnex.conf).</translation>
    </message>
    <message>
        <source>Block</source>
        <translation>Bloc</translation>
    </message>
    <message>
        <source>This block is not on the disk.</source>
        <translation>Ce bloc n&apos;est pas sur le disque.</translation>
    </message>
    <message>
        <source>Hash</source>
        <translation>Hachage</translation>
    </message>
    <message>
        <source>From</source>
        <translation>De</translation>
    </message>
    <message>
        <source>Amount</source>
        <translation>Montant</translation>
    </message>
    <message>
        <source>To</source>
        <translation>À</translation>
    </message>
    <message>
        <source>Height</source>
        <translation>Hauteur</translation>
    </message>
    <message>
        <source>Size</source>
        <translation>Taille</translation>
    </message>
    <message>
        <source>Number of Transactions</source>
        <translation>Nombre de transactions</translation>
    </message>
    <message>
        <source>Value Out</source>
        <translation>Montant sorti</translation>
    </message>
    <message>
        <source>Fees</source>
        <translation>Frais</translation>
    </message>
    <message>
        <source>Generated</source>
        <translation>Générée</translation>
    </message>
    <message>
        <source>Timestamp</source>
        <translation>Date et heure</translation>
    </message>
    <message>
        <source>Difficulty</source>
        <translation>Difficulté</translation>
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
        <translation>Racine de Merkle</translation>
    </message>
    <message>
        <source>Transactions</source>
        <translation>Transactions</translation>
    </message>
    <message>
        <source>Taken from</source>
        <translation>Pris de</translation>
    </message>
    <message>
        <source>Address</source>
        <translation>Adresse</translation>
    </message>
    <message>
        <source>unknown</source>
        <translation>inconnu</translation>
    </message>
    <message>
        <source>Redeemed in</source>
        <translation>Dépensé dans</translation>
    </message>
    <message>
        <source>In Block</source>
        <translation>Dans le bloc</translation>
    </message>
    <message>
        <source>Input</source>
        <translation>Entrée</translation>
    </message>
    <message>
        <source>Output</source>
        <translation>Sortie</translation>
    </message>
    <message>
        <source>Transaction</source>
        <translation>Transaction</translation>
    </message>
    <message>
        <source>Inputs</source>
        <translation>Entrées</translation>
    </message>
    <message>
        <source>Outputs</source>
        <translation>Sorties</translation>
    </message>
    <message>
        <source>Date</source>
        <translation>Date</translation>
    </message>
    <message>
        <source>Delta</source>
        <translation>Variation</translation>
    </message>
    <message>
        <source>Balance</source>
        <translation>Solde</translation>
    </message>
    <message>
        <source>Transactions to/from</source>
        <translation>Transactions vers/depuis</translation>
    </message>
    <message>
        <source>Non-standard script</source>
        <translation>Script non standard</translation>
    </message>
</context>
<context>
    <name>ClientModel</name>
    <message>
        <source>Total: %1 (IPv4: %2 / IPv6: %3 / Tor: %4 / Unknown: %5)</source>
        <translation>Total : %1 (IPv4 : %2 / IPv6 : %3 / Tor : %4 / Inconnu : %5)</translation>
    </message>
    <message>
        <source>Network Alert</source>
        <translation>Alerte du réseau</translation>
    </message>
</context>
<context>
    <name>CoinControlDialog</name>
    <message>
        <source>Coin Selection</source>
        <translation>Choix des pièces</translation>
    </message>
    <message>
        <source>Quantity:</source>
        <translation>Quantité :</translation>
    </message>
    <message>
        <source>Bytes:</source>
        <translation>Octets :</translation>
    </message>
    <message>
        <source>Priority:</source>
        <translation>Priorité :</translation>
    </message>
    <message>
        <source>medium</source>
        <translation>moyenne</translation>
    </message>
    <message>
        <source>Amount:</source>
        <translation>Montant :</translation>
    </message>
    <message>
        <source>Fee:</source>
        <translation>Frais :</translation>
    </message>
    <message>
        <source>After Fee:</source>
        <translation>Après frais :</translation>
    </message>
    <message>
        <source>Change:</source>
        <translation>Monnaie :</translation>
    </message>
    <message>
        <source>Dust:</source>
        <translation>Poussière :</translation>
    </message>
    <message>
        <source>no</source>
        <translation>non</translation>
    </message>
    <message>
        <source>(un)select all</source>
        <translation>Tout (dé)cocher</translation>
    </message>
    <message>
        <source>toggle lock state</source>
        <translation>Inverser les verrous</translation>
    </message>
    <message>
        <source>Tree mode</source>
        <translation>Par adresse</translation>
    </message>
    <message>
        <source>List mode</source>
        <translation>En liste</translation>
    </message>
    <message>
        <source>Amount</source>
        <translation>Montant</translation>
    </message>
    <message>
        <source>Received with label</source>
        <translation>Reçu avec</translation>
    </message>
    <message>
        <source>Received with address</source>
        <translation>Reçu à l&apos;adresse</translation>
    </message>
    <message>
        <source>Type</source>
        <translation>Type</translation>
    </message>
    <message>
        <source>Date</source>
        <translation>Date</translation>
    </message>
    <message>
        <source>Confirmations</source>
        <translation>Confirmations</translation>
    </message>
    <message>
        <source>Confirmed</source>
        <translation>Confirmée</translation>
    </message>
    <message>
        <source>Priority</source>
        <translation>Priorité</translation>
    </message>
    <message>
        <source>(%1 locked)</source>
        <translation>(%1 verrouillées)</translation>
    </message>
    <message>
        <source>Please switch to &quot;List mode&quot; to use this function.</source>
        <translation>Cela n&apos;est possible que dans l&apos;affichage « En liste ».</translation>
    </message>
    <message>
        <source>Copy address</source>
        <translation>Copier l&apos;adresse</translation>
    </message>
    <message>
        <source>Copy label</source>
        <translation>Copier l&apos;étiquette</translation>
    </message>
    <message>
        <source>Copy amount</source>
        <translation>Copier le montant</translation>
    </message>
    <message>
        <source>Copy transaction ID</source>
        <translation>Copier l&apos;identifiant de transaction</translation>
    </message>
    <message>
        <source>Lock unspent</source>
        <translation>Verrouiller</translation>
    </message>
    <message>
        <source>Unlock unspent</source>
        <translation>Déverrouiller</translation>
    </message>
    <message>
        <source>(no label)</source>
        <translation>(aucune étiquette)</translation>
    </message>
    <message>
        <source>(change)</source>
        <translation>(monnaie)</translation>
    </message>
    <message>
        <source>change from %1 (%2)</source>
        <translation>monnaie de %1 (%2)</translation>
    </message>
    <message>
        <source>highest</source>
        <translation>maximale</translation>
    </message>
    <message>
        <source>higher</source>
        <translation>très haute</translation>
    </message>
    <message>
        <source>high</source>
        <translation>haute</translation>
    </message>
    <message>
        <source>medium-high</source>
        <translation>assez haute</translation>
    </message>
    <message>
        <source>low-medium</source>
        <translation>assez basse</translation>
    </message>
    <message>
        <source>low</source>
        <translation>basse</translation>
    </message>
    <message>
        <source>lower</source>
        <translation>très basse</translation>
    </message>
    <message>
        <source>lowest</source>
        <translation>minimale</translation>
    </message>
    <message>
        <source>none</source>
        <translation>aucune</translation>
    </message>
    <message>
        <source>This means a fee of at least %1 per kB is required.</source>
        <translation>Il faut alors des frais d&apos;au moins %1 par ko.</translation>
    </message>
    <message>
        <source>This label turns red, if the transaction size is greater than 1000 bytes.</source>
        <translation>Devient rouge si la transaction dépasse 1000 octets.</translation>
    </message>
    <message>
        <source>Can vary +/- 1 byte per input.</source>
        <translation>Peut varier d&apos;un octet par entrée.</translation>
    </message>
    <message>
        <source>Transactions with higher priority are more likely to get included into a block.</source>
        <translation>Les transactions de haute priorité entrent plus facilement dans un bloc.</translation>
    </message>
    <message>
        <source>This label turns red, if the priority is smaller than &quot;medium&quot;.</source>
        <translation>Devient rouge si la priorité est inférieure à « moyenne ».</translation>
    </message>
    <message>
        <source>This label turns red, if any recipient receives an amount smaller than %1.</source>
        <translation>Devient rouge si un destinataire reçoit moins de %1.</translation>
    </message>
    <message>
        <source>Can vary +/- %1 uvrx per input.</source>
        <translation>Peut varier de %1 uVRX par entrée.</translation>
    </message>
    <message>
        <source>yes</source>
        <translation>oui</translation>
    </message>
    <message>
        <source>Copy quantity</source>
        <translation>Copier la quantité</translation>
    </message>
    <message>
        <source>Copy fee</source>
        <translation>Copier les frais</translation>
    </message>
    <message>
        <source>Copy after fee</source>
        <translation>Copier le montant après frais</translation>
    </message>
    <message>
        <source>Copy bytes</source>
        <translation>Copier les octets</translation>
    </message>
    <message>
        <source>Copy priority</source>
        <translation>Copier la priorité</translation>
    </message>
    <message>
        <source>Copy dust</source>
        <translation>Copier la poussière</translation>
    </message>
    <message>
        <source>Copy change</source>
        <translation>Copier la monnaie</translation>
    </message>
</context>
<context>
    <name>EditAddressDialog</name>
    <message>
        <source>&amp;Label</source>
        <translation>É&amp;tiquette</translation>
    </message>
    <message>
        <source>The label associated with this address list entry</source>
        <translation>L&apos;étiquette de cette adresse</translation>
    </message>
    <message>
        <source>&amp;Address</source>
        <translation>A&amp;dresse</translation>
    </message>
    <message>
        <source>The address associated with this address list entry. This can only be modified for sending addresses.</source>
        <translation>L&apos;adresse de cette entrée. Seules les adresses d&apos;envoi peuvent être modifiées.</translation>
    </message>
    <message>
        <source>New receiving address</source>
        <translation>Nouvelle adresse de réception</translation>
    </message>
    <message>
        <source>New sending address</source>
        <translation>Nouvelle adresse d&apos;envoi</translation>
    </message>
    <message>
        <source>Edit receiving address</source>
        <translation>Modifier l&apos;adresse de réception</translation>
    </message>
    <message>
        <source>Edit sending address</source>
        <translation>Modifier l&apos;adresse d&apos;envoi</translation>
    </message>
    <message>
        <source>The entered address &quot;%1&quot; is not a valid VRX address.</source>
        <translation>« %1 » n&apos;est pas une adresse VRX valable.</translation>
    </message>
    <message>
        <source>The entered address &quot;%1&quot; is already in the address book.</source>
        <translation>L&apos;adresse « %1 » est déjà dans le carnet d&apos;adresses.</translation>
    </message>
    <message>
        <source>Could not unlock wallet.</source>
        <translation>Impossible de déverrouiller le portefeuille.</translation>
    </message>
    <message>
        <source>New key generation failed.</source>
        <translation>La génération d&apos;une nouvelle clé a échoué.</translation>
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
        <translation>version</translation>
    </message>
    <message>
        <source>(%1-bit)</source>
        <translation>(%1 bits)</translation>
    </message>
    <message>
        <source>About Varnex Core</source>
        <translation>À propos de Varnex Core</translation>
    </message>
    <message>
        <source>Command-line options</source>
        <translation>Options de ligne de commande</translation>
    </message>
    <message>
        <source>Usage:</source>
        <translation>Utilisation :</translation>
    </message>
    <message>
        <source>command-line options</source>
        <translation>options de ligne de commande</translation>
    </message>
</context>
<context>
    <name>Intro</name>
    <message>
        <source>Welcome</source>
        <translation>Bienvenue</translation>
    </message>
    <message>
        <source>Welcome to Varnex Core.</source>
        <translation>Bienvenue dans Varnex Core.</translation>
    </message>
    <message>
        <source>As this is the first time the program is launched, you can choose where Varnex Core will store its data.</source>
        <translation>Le programme est lancé pour la première fois. Vous pouvez choisir où Varnex Core enregistrera ses données.</translation>
    </message>
    <message>
        <source>Varnex Core will download and store a copy of the Varnex block chain. At least %1GB of data will be stored in this directory, and it will grow over time. The wallet will also be stored in this directory.</source>
        <translation>Varnex Core va télécharger et enregistrer une copie de la chaîne de blocs Varnex. Au moins %1 Go de données seront enregistrés dans ce dossier, et davantage avec le temps. Le portefeuille y sera aussi enregistré.</translation>
    </message>
    <message>
        <source>Use the default data directory</source>
        <translation>Utiliser le dossier par défaut</translation>
    </message>
    <message>
        <source>Use a custom data directory:</source>
        <translation>Utiliser un autre dossier :</translation>
    </message>
    <message>
        <source>Choose data directory</source>
        <translation>Choisir le dossier des données</translation>
    </message>
    <message>
        <source>Error: Specified data directory &quot;%1&quot; cannot be created.</source>
        <translation>Erreur : le dossier de données « %1 » ne peut pas être créé.</translation>
    </message>
    <message>
        <source>Varnex Core</source>
        <translation>Varnex Core</translation>
    </message>
    <message>
        <source>A new data directory will be created.</source>
        <translation>Un nouveau dossier de données sera créé.</translation>
    </message>
    <message>
        <source>Directory already exists. Add %1 if you intend to create a new directory here.</source>
        <translation>Le dossier existe déjà. Ajoutez %1 si vous voulez en créer un nouveau ici.</translation>
    </message>
    <message>
        <source>name</source>
        <translation>nom</translation>
    </message>
    <message>
        <source>Path already exists, and is not a directory.</source>
        <translation>Le chemin existe déjà et n&apos;est pas un dossier.</translation>
    </message>
    <message>
        <source>Cannot create data directory here.</source>
        <translation>Impossible de créer un dossier de données ici.</translation>
    </message>
    <message>
        <source>Error</source>
        <translation>Erreur</translation>
    </message>
    <message>
        <source>%1 GB of free space available</source>
        <translation>%1 Go d&apos;espace libre disponible</translation>
    </message>
    <message>
        <source>(of %1 GB needed)</source>
        <translation>(sur %1 Go nécessaires)</translation>
    </message>
</context>
<context>
    <name>MasternodeList</name>
    <message>
        <source>My Masternodes</source>
        <translation>Mes masternodes</translation>
    </message>
    <message>
        <source>Note: Status of your masternodes in local wallet can potentially be slightly incorrect.&lt;br /&gt;Always wait for wallet to sync additional data and then double check from another node&lt;br /&gt;if your node should be running but you still see &quot;MISSING&quot; in &quot;Status&quot; field.</source>
        <translation>Remarque : l&apos;état de vos masternodes montré ici peut être un peu inexact.&lt;br /&gt;Attendez toujours que le portefeuille ait toutes les données, puis vérifiez depuis un autre nœud&lt;br /&gt;si votre masternode devrait tourner mais que « MISSING » reste affiché sous « État ».</translation>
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
        <translation>Protocole</translation>
    </message>
    <message>
        <source>Status</source>
        <translation>État</translation>
    </message>
    <message>
        <source>Active</source>
        <translation>Actif</translation>
    </message>
    <message>
        <source>Last Seen (UTC)</source>
        <translation>Vu pour la dernière fois (UTC)</translation>
    </message>
    <message>
        <source>Pubkey</source>
        <translation>Clé publique</translation>
    </message>
    <message>
        <source>Start a&amp;lias</source>
        <translation>Démarrer l&apos;a&amp;lias</translation>
    </message>
    <message>
        <source>Start &amp;all</source>
        <translation>&amp;Tout démarrer</translation>
    </message>
    <message>
        <source>Start &amp;MISSING</source>
        <translation>Démarrer les &amp;manquants</translation>
    </message>
    <message>
        <source>&amp;Update status</source>
        <translation>Act&amp;ualiser</translation>
    </message>
    <message>
        <source>Status will be updated automatically in (sec):</source>
        <translation>Prochaine mise à jour dans (s) :</translation>
    </message>
    <message>
        <source>All Masternodes</source>
        <translation>Tous les masternodes</translation>
    </message>
    <message>
        <source>Filter List:</source>
        <translation>Filtrer la liste :</translation>
    </message>
    <message>
        <source>Filter masternode list</source>
        <translation>Filtrer la liste des masternodes</translation>
    </message>
    <message>
        <source>Node Count:</source>
        <translation>Nombre :</translation>
    </message>
    <message>
        <source>Failed to start %1. Error: %2</source>
        <translation>Échec du démarrage de %1. Erreur : %2</translation>
    </message>
    <message>
        <source>Please wait... %1</source>
        <translation>Veuillez patienter… %1</translation>
    </message>
    <message>
        <source>Updating...</source>
        <translation>Mise à jour…</translation>
    </message>
    <message>
        <source>Start alias</source>
        <translation>Démarrer l&apos;alias</translation>
    </message>
    <message>
        <source>Confirm masternode start</source>
        <translation>Confirmer le démarrage du masternode</translation>
    </message>
    <message>
        <source>Are you sure you want to start masternode %1?</source>
        <translation>Voulez-vous vraiment démarrer le masternode %1 ?</translation>
    </message>
    <message>
        <source>Confirm all masternodes start</source>
        <translation>Confirmer le démarrage de tous les masternodes</translation>
    </message>
    <message>
        <source>Are you sure you want to start ALL masternodes?</source>
        <translation>Voulez-vous vraiment démarrer TOUS les masternodes ?</translation>
    </message>
    <message>
        <source>Command is not available right now</source>
        <translation>La commande n&apos;est pas disponible pour l&apos;instant</translation>
    </message>
    <message>
        <source>You can&apos;t use this command until masternode list is synced</source>
        <translation>Cette commande ne marche qu&apos;une fois la liste des masternodes synchronisée</translation>
    </message>
    <message>
        <source>Confirm missing masternodes start</source>
        <translation>Confirmer le démarrage des masternodes manquants</translation>
    </message>
    <message>
        <source>Are you sure you want to start MISSING masternodes?</source>
        <translation>Voulez-vous vraiment démarrer les masternodes MANQUANTS ?</translation>
    </message>
    <message>
        <source>Successfully started masternode.</source>
        <translation>Le masternode a été démarré.</translation>
    </message>
    <message>
        <source>Failed to start masternode.&lt;br&gt;Error: %1</source>
        <translation>Le masternode n&apos;a pas pu être démarré.&lt;br&gt;Erreur : %1</translation>
    </message>
    <message>
        <source>Alias: %1</source>
        <translation>Alias : %1</translation>
    </message>
    <message>
        <source>Successfully started %1 masternodes, failed to start %2, total %3</source>
        <translation>%1 masternodes démarrés, %2 échecs, %3 au total</translation>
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
        <translation>Portefeuille</translation>
    </message>
    <message>
        <source>&amp;File</source>
        <translation>&amp;Fichier</translation>
    </message>
    <message>
        <source>E&amp;xit</source>
        <translation>&amp;Quitter</translation>
    </message>
    <message>
        <source>Node</source>
        <translation>Nœud</translation>
    </message>
    <message>
        <source>&amp;Transactions</source>
        <translation>&amp;Transactions</translation>
    </message>
    <message>
        <source>Browse transaction history</source>
        <translation>Parcourir l&apos;historique des transactions</translation>
    </message>
    <message>
        <source>&amp;Backup Wallet...</source>
        <translation>&amp;Sauvegarder le portefeuille…</translation>
    </message>
    <message>
        <source>Backup wallet to another location</source>
        <translation>Sauvegarder le portefeuille à un autre endroit</translation>
    </message>
    <message>
        <source>&amp;Lock Wallet</source>
        <translation>&amp;Verrouiller le portefeuille</translation>
    </message>
    <message>
        <source>&amp;Options...</source>
        <translation>&amp;Options…</translation>
    </message>
    <message>
        <source>Modify configuration options for Varnex</source>
        <translation>Modifier les options de Varnex</translation>
    </message>
    <message>
        <source>Open Wallet &amp;Configuration File</source>
        <translation>Ouvrir le fichier de con&amp;figuration</translation>
    </message>
    <message>
        <source>Open configuration file</source>
        <translation>Ouvrir le fichier de configuration</translation>
    </message>
    <message>
        <source>Open &amp;Masternode Configuration File</source>
        <translation>Ouvrir la configuration des &amp;masternodes</translation>
    </message>
    <message>
        <source>Open Masternode configuration file</source>
        <translation>Ouvrir le fichier de configuration des masternodes</translation>
    </message>
    <message>
        <source>Show Automatic &amp;Backups</source>
        <translation>Afficher les &amp;sauvegardes automatiques</translation>
    </message>
    <message>
        <source>Show automatically created wallet backups</source>
        <translation>Afficher les sauvegardes automatiques du portefeuille</translation>
    </message>
    <message>
        <source>&amp;Command-line options</source>
        <translation>Options de &amp;ligne de commande</translation>
    </message>
    <message>
        <source>Show the Varnex Core help message to get a list with possible Varnex command-line options</source>
        <translation>Afficher l&apos;aide de Varnex Core avec la liste des options de ligne de commande</translation>
    </message>
    <message>
        <source>&amp;About Varnex Core</source>
        <translation>À &amp;propos de Varnex Core</translation>
    </message>
    <message>
        <source>Show information about Varnex Core</source>
        <translation>Afficher des informations sur Varnex Core</translation>
    </message>
    <message>
        <source>About &amp;Qt</source>
        <translation>À propos de &amp;Qt</translation>
    </message>
    <message>
        <source>Show information about Qt</source>
        <translation>Afficher des informations sur Qt</translation>
    </message>
    <message>
        <source>&amp;Show / Hide</source>
        <translation>&amp;Afficher / Masquer</translation>
    </message>
    <message>
        <source>Show or hide the main Window</source>
        <translation>Afficher ou masquer la fenêtre principale</translation>
    </message>
    <message>
        <source>Quit application</source>
        <translation>Quitter l&apos;application</translation>
    </message>
    <message>
        <source>&amp;Settings</source>
        <translation>&amp;Réglages</translation>
    </message>
    <message>
        <source>&amp;Tools</source>
        <translation>&amp;Outils</translation>
    </message>
    <message>
        <source>&amp;Help</source>
        <translation>&amp;Aide</translation>
    </message>
    <message>
        <source>Tabs toolbar</source>
        <translation>Barre des onglets</translation>
    </message>
    <message>
        <source>Varnex Core client</source>
        <translation>Client Varnex Core</translation>
    </message>
    <message>
        <source>&amp;Overview</source>
        <translation>&amp;Vue d&apos;ensemble</translation>
    </message>
    <message>
        <source>Show general overview of wallet</source>
        <translation>Afficher une vue d&apos;ensemble du portefeuille</translation>
    </message>
    <message>
        <source>&amp;Send</source>
        <translation>&amp;Envoyer</translation>
    </message>
    <message>
        <source>Send coins to a VRX address</source>
        <translation>Envoyer des pièces à une adresse VRX</translation>
    </message>
    <message>
        <source>&amp;Receive</source>
        <translation>&amp;Recevoir</translation>
    </message>
    <message>
        <source>Request payments (generates QR codes and varnex: URIs)</source>
        <translation>Demander des paiements (crée des codes QR et des URI varnex:)</translation>
    </message>
    <message>
        <source>&amp;Sending addresses...</source>
        <translation>Adresses d&apos;&amp;envoi…</translation>
    </message>
    <message>
        <source>Show the list of used sending addresses and labels</source>
        <translation>Afficher la liste des adresses d&apos;envoi et de leurs étiquettes</translation>
    </message>
    <message>
        <source>&amp;Receiving addresses...</source>
        <translation>Adresses de &amp;réception…</translation>
    </message>
    <message>
        <source>Show the list of used receiving addresses and labels</source>
        <translation>Afficher la liste des adresses de réception et de leurs étiquettes</translation>
    </message>
    <message>
        <source>&amp;Encrypt Wallet...</source>
        <translation>&amp;Chiffrer le portefeuille…</translation>
    </message>
    <message>
        <source>Encrypt the private keys that belong to your wallet</source>
        <translation>Chiffrer les clés privées de votre portefeuille</translation>
    </message>
    <message>
        <source>&amp;Change Passphrase...</source>
        <translation>Changer la &amp;phrase de passe…</translation>
    </message>
    <message>
        <source>Change the passphrase used for wallet encryption</source>
        <translation>Changer la phrase de passe qui chiffre le portefeuille</translation>
    </message>
    <message>
        <source>&amp;Unlock Wallet...</source>
        <translation>&amp;Déverrouiller le portefeuille…</translation>
    </message>
    <message>
        <source>Unlock wallet</source>
        <translation>Déverrouiller le portefeuille</translation>
    </message>
    <message>
        <source>&amp;Masternodes</source>
        <translation>&amp;Masternodes</translation>
    </message>
    <message>
        <source>Browse masternodes</source>
        <translation>Parcourir les masternodes</translation>
    </message>
    <message>
        <source>&amp;Information</source>
        <translation>&amp;Informations</translation>
    </message>
    <message>
        <source>Show diagnostic information</source>
        <translation>Afficher des informations de diagnostic</translation>
    </message>
    <message>
        <source>&amp;Debug console</source>
        <translation>&amp;Console</translation>
    </message>
    <message>
        <source>Open debugging console</source>
        <translation>Ouvrir la console de débogage</translation>
    </message>
    <message>
        <source>&amp;Network Monitor</source>
        <translation>Moniteur du &amp;réseau</translation>
    </message>
    <message>
        <source>Show network monitor</source>
        <translation>Afficher le moniteur du réseau</translation>
    </message>
    <message>
        <source>&amp;Peers list</source>
        <translation>Liste des &amp;pairs</translation>
    </message>
    <message>
        <source>Show peers info</source>
        <translation>Afficher des informations sur les pairs</translation>
    </message>
    <message>
        <source>Wallet &amp;Repair</source>
        <translation>Réparation du porte&amp;feuille</translation>
    </message>
    <message>
        <source>Show wallet repair options</source>
        <translation>Afficher les options de réparation du portefeuille</translation>
    </message>
    <message>
        <source>&amp;Blockchain explorer</source>
        <translation>&amp;Explorateur de blocs</translation>
    </message>
    <message>
        <source>Block explorer window</source>
        <translation>Fenêtre de l&apos;explorateur de blocs</translation>
    </message>
    <message>
        <source>Sign &amp;message...</source>
        <translation>Signer un &amp;message…</translation>
    </message>
    <message>
        <source>Sign messages with your VRX addresses to prove you own them</source>
        <translation>Signer des messages avec vos adresses VRX pour prouver qu&apos;elles sont à vous</translation>
    </message>
    <message>
        <source>&amp;Verify message...</source>
        <translation>&amp;Vérifier un message…</translation>
    </message>
    <message>
        <source>Verify messages to ensure they were signed with specified VRX addresses</source>
        <translation>Vérifier que des messages ont été signés avec des adresses VRX données</translation>
    </message>
    <message>
        <source>&amp;MultiSend</source>
        <translation>&amp;MultiSend</translation>
    </message>
    <message>
        <source>MultiSend Settings</source>
        <translation>Réglages de MultiSend</translation>
    </message>
    <message>
        <source>&amp;BIP38 tool</source>
        <translation>Outil &amp;BIP38</translation>
    </message>
    <message>
        <source>Encrypt and decrypt private keys using a passphrase</source>
        <translation>Chiffrer et déchiffrer des clés privées avec une phrase de passe</translation>
    </message>
    <message>
        <source>&amp;Multisignature creation...</source>
        <translation>Créer une adresse &amp;multisignature…</translation>
    </message>
    <message>
        <source>Create a new multisignature address and add it to this wallet</source>
        <translation>Créer une adresse multisignature et l&apos;ajouter à ce portefeuille</translation>
    </message>
    <message>
        <source>&amp;Multisignature spending...</source>
        <translation>Payer depuis une adresse &amp;multisignature…</translation>
    </message>
    <message>
        <source>Spend from a multisignature address</source>
        <translation>Payer depuis une adresse multisignature</translation>
    </message>
    <message>
        <source>&amp;Multisignature signing...</source>
        <translation>Signer un paiement &amp;multisignature…</translation>
    </message>
    <message>
        <source>Sign with a multisignature address</source>
        <translation>Signer un paiement d&apos;une adresse multisignature</translation>
    </message>
    <message>
        <source>Open &amp;URI...</source>
        <translation>&amp;Ouvrir un URI…</translation>
    </message>
    <message>
        <source>Open a varnex: URI or payment request</source>
        <translation>Ouvrir un URI varnex: ou une demande de paiement</translation>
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
        <translation>MultiSend envoie automatiquement jusqu&apos;à 100 % de vos récompenses de mise en jeu ou de masternode à d&apos;autres adresses VRX, dès qu&apos;elles sont mûres.
Pour ajouter : saisissez le pourcentage à donner et l&apos;adresse VRX.
Pour supprimer : saisissez l&apos;adresse et cliquez sur « Supprimer ».
MultiSend ne fonctionne qu&apos;après un clic sur « Activer »</translation>
    </message>
    <message>
        <source>Send For Stakes</source>
        <translation>Partager les récompenses de mise en jeu</translation>
    </message>
    <message>
        <source>Send For Masternode Rewards</source>
        <translation>Partager les récompenses de masternode</translation>
    </message>
    <message>
        <source>Percentage of stake to send</source>
        <translation>La part de la récompense à envoyer</translation>
    </message>
    <message>
        <source>Percentage:</source>
        <translation>Pourcentage :</translation>
    </message>
    <message>
        <source>Enter whole numbers 1 - 100</source>
        <translation>Saisissez un nombre entier de 1 à 100</translation>
    </message>
    <message>
        <source>Enter % to Give (1-100)</source>
        <translation>Part à donner en % (1-100)</translation>
    </message>
    <message>
        <source>Address to send portion of stake to</source>
        <translation>L&apos;adresse qui reçoit cette part</translation>
    </message>
    <message>
        <source>Address:</source>
        <translation>Adresse :</translation>
    </message>
    <message>
        <source>Enter Address to Send to</source>
        <translation>Adresse du destinataire</translation>
    </message>
    <message>
        <source>Choose an address from the address book</source>
        <translation>Choisir une adresse dans le carnet d&apos;adresses</translation>
    </message>
    <message>
        <source>Label:</source>
        <translation>Étiquette :</translation>
    </message>
    <message>
        <source>Enter a label for this address to add it to your address book</source>
        <translation>Donnez un libellé à cette adresse pour l&apos;ajouter au carnet d&apos;adresses</translation>
    </message>
    <message>
        <source>View MultiSend Vector</source>
        <translation>Afficher la liste de MultiSend</translation>
    </message>
    <message>
        <source>View MultiSend</source>
        <translation>Afficher MultiSend</translation>
    </message>
    <message>
        <source>Add to MultiSend Vector</source>
        <translation>Ajouter à la liste de MultiSend</translation>
    </message>
    <message>
        <source>Add</source>
        <translation>Ajouter</translation>
    </message>
    <message>
        <source>Delete Address From MultiSend Vector</source>
        <translation>Supprimer l&apos;adresse de la liste de MultiSend</translation>
    </message>
    <message>
        <source>Delete</source>
        <translation>Supprimer</translation>
    </message>
    <message>
        <source>Activate MultiSend</source>
        <translation>Activer MultiSend</translation>
    </message>
    <message>
        <source>Activate</source>
        <translation>Activer</translation>
    </message>
    <message>
        <source>Deactivate MultiSend</source>
        <translation>Désactiver MultiSend</translation>
    </message>
    <message>
        <source>Deactivate</source>
        <translation>Désactiver</translation>
    </message>
    <message>
        <source>MultiSend Active for Stakes and Masternode Rewards</source>
        <translation>MultiSend est actif pour la mise en jeu et les masternodes</translation>
    </message>
    <message>
        <source>MultiSend Active for Stakes</source>
        <translation>MultiSend est actif pour la mise en jeu</translation>
    </message>
    <message>
        <source>MultiSend Active for Masternode Rewards</source>
        <translation>MultiSend est actif pour les masternodes</translation>
    </message>
    <message>
        <source>MultiSend Not Active</source>
        <translation>MultiSend n&apos;est pas actif</translation>
    </message>
    <message>
        <source>The entered address: %1 is invalid.
Please check the address and try again.</source>
        <translation>L&apos;adresse %1 n&apos;est pas valable.
Vérifiez l&apos;adresse et réessayez.</translation>
    </message>
    <message>
        <source>MultiSend Vector</source>
        <translation>Liste de MultiSend</translation>
    </message>
    <message>
        <source>Please Enter 1 - 100 for percent.</source>
        <translation>Saisissez un pourcentage de 1 à 100.</translation>
    </message>
    <message>
        <source>The total amount of your MultiSend vector is over 100% of your stake reward</source>
        <translation>Le total dépasserait 100 % de votre récompense</translation>
    </message>
    <message>
        <source>Failed to save the MultiSend vector to the database. Nothing has changed.</source>
        <translation>La liste de MultiSend n&apos;a pas pu être enregistrée. Rien n&apos;a changé.</translation>
    </message>
    <message>
        <source>Removed %1</source>
        <translation>%1 a été supprimée</translation>
    </message>
    <message>
        <source>Could not locate address</source>
        <translation>L&apos;adresse n&apos;est pas dans la liste</translation>
    </message>
    <message>
        <source>Unable to activate MultiSend, check MultiSend vector</source>
        <translation>Impossible d&apos;activer MultiSend : la liste est vide</translation>
    </message>
    <message>
        <source>Need to select to send on stake and/or masternode rewards</source>
        <translation>Choisissez les récompenses à partager</translation>
    </message>
    <message>
        <source>First Address Not Valid</source>
        <translation>La première adresse n&apos;est pas valable</translation>
    </message>
    <message>
        <source>MultiSend activated</source>
        <translation>MultiSend est activé</translation>
    </message>
    <message>
        <source>MultiSend activated but writing settings to DB failed</source>
        <translation>MultiSend est activé, mais le réglage n&apos;a pas pu être enregistré</translation>
    </message>
    <message>
        <source>MultiSend deactivated</source>
        <translation>MultiSend est désactivé</translation>
    </message>
    <message>
        <source>MultiSend deactivated but writing settings to DB failed</source>
        <translation>MultiSend est désactivé, mais le réglage n&apos;a pas pu être enregistré</translation>
    </message>
</context>
<context>
    <name>MultisigDialog</name>
    <message>
        <source>Multisignature Address Interactions</source>
        <translation>Adresses multisignatures</translation>
    </message>
    <message>
        <source>Create MultiSignature &amp;Address</source>
        <translation>Créer une &amp;adresse</translation>
    </message>
    <message>
        <source>How many people must sign to verify a transaction</source>
        <translation>Combien de personnes doivent signer une transaction</translation>
    </message>
    <message>
        <source>Enter the minimum number of signatures required to sign transactions</source>
        <translation>Nombre minimal de signatures qu&apos;une transaction demande</translation>
    </message>
    <message>
        <source>Address Label:</source>
        <translation>Étiquette :</translation>
    </message>
    <message>
        <source>Add another address that could sign to verify a transaction from the multisig address.</source>
        <translation>Ajouter une adresse qui peut signer les transactions de l&apos;adresse multisignature.</translation>
    </message>
    <message>
        <source>Add Address / &amp;Key</source>
        <translation>Ajouter une adresse / une &amp;clé</translation>
    </message>
    <message>
        <source>Local addresses or public keys that can sign:</source>
        <translation>Adresses locales ou clés publiques qui peuvent signer :</translation>
    </message>
    <message>
        <source>Create a new multisig address</source>
        <translation>Créer la nouvelle adresse multisignature</translation>
    </message>
    <message>
        <source>C&amp;reate</source>
        <translation>C&amp;réer</translation>
    </message>
    <message>
        <source>Status:</source>
        <translation>État :</translation>
    </message>
    <message>
        <source>Use below to quickly import an address by its redeem. Don&apos;t forget to add a label before clicking import!
Keep in mind, the wallet will rescan the blockchain to find transactions containing the new address.
Please be patient after clicking import.</source>
        <translation>Importez ici une adresse dont vous avez reçu le script. Donnez-lui d&apos;abord une étiquette plus haut !
Le portefeuille relit ensuite la chaîne de blocs pour trouver les transactions de la nouvelle adresse.
Veuillez alors patienter.</translation>
    </message>
    <message>
        <source>&amp;Import Redeem</source>
        <translation>&amp;Importer le script</translation>
    </message>
    <message>
        <source>&amp;Create MultiSignature Tx</source>
        <translation>Créer un &amp;paiement</translation>
    </message>
    <message>
        <source>Inputs:</source>
        <translation>Entrées :</translation>
    </message>
    <message>
        <source>Coin Control</source>
        <translation>Choisir les pièces</translation>
    </message>
    <message>
        <source>Quantity Selected:</source>
        <translation>Quantité choisie :</translation>
    </message>
    <message>
        <source>Amount:</source>
        <translation>Montant :</translation>
    </message>
    <message>
        <source>Add an input to fund the outputs</source>
        <translation>Ajouter une entrée pour payer les destinataires</translation>
    </message>
    <message>
        <source>Add a Raw Input</source>
        <translation>Saisir une entrée</translation>
    </message>
    <message>
        <source>Address / Amount:</source>
        <translation>Adresse / Montant :</translation>
    </message>
    <message>
        <source>Add destinations to send VRX to</source>
        <translation>Ajouter des destinataires qui reçoivent des VRX</translation>
    </message>
    <message>
        <source>Add &amp;Destination</source>
        <translation>Ajouter un &amp;destinataire</translation>
    </message>
    <message>
        <source>Create a transaction object using the given inputs to the given outputs</source>
        <translation>Créer une transaction de ces entrées vers ces destinataires</translation>
    </message>
    <message>
        <source>Cr&amp;eate</source>
        <translation>Cré&amp;er</translation>
    </message>
    <message>
        <source>&amp;Sign MultiSignature Tx</source>
        <translation>&amp;Signer un paiement</translation>
    </message>
    <message>
        <source>Transaction Hex:</source>
        <translation>Transaction (hex) :</translation>
    </message>
    <message>
        <source>Sign the transaction from this wallet or from provided private keys</source>
        <translation>Signer la transaction avec ce portefeuille ou avec les clés privées ci-dessous</translation>
    </message>
    <message>
        <source>S&amp;ign</source>
        <translation>S&amp;igner</translation>
    </message>
    <message>
        <source>&lt;html&gt;&lt;head/&gt;&lt;body&gt;&lt;p&gt;DISABLED until transaction has been signed enough times.&lt;/p&gt;&lt;/body&gt;&lt;/html&gt;</source>
        <translation>&lt;html&gt;&lt;head/&gt;&lt;body&gt;&lt;p&gt;DÉSACTIVÉ tant qu&apos;il manque des signatures.&lt;/p&gt;&lt;/body&gt;&lt;/html&gt;</translation>
    </message>
    <message>
        <source>Co&amp;mmit</source>
        <translation>En&amp;voyer</translation>
    </message>
    <message>
        <source>Add private keys to sign the transaction with</source>
        <translation>Ajouter des clés privées pour signer la transaction</translation>
    </message>
    <message>
        <source>Add Private &amp;Key</source>
        <translation>Ajouter une &amp;clé privée</translation>
    </message>
    <message>
        <source>Sign with only private keys (Not Recommened)</source>
        <translation>Signer seulement avec des clés privées (déconseillé)</translation>
    </message>
    <message>
        <source>Address / Key %1:</source>
        <translation>Adresse / Clé %1 :</translation>
    </message>
    <message>
        <source>%1. Tx Hash: </source>
        <translation>%1. ID de transaction : </translation>
    </message>
    <message>
        <source>%1. Address: </source>
        <translation>%1. Adresse : </translation>
    </message>
    <message>
        <source>Key %1: </source>
        <translation>Clé %1 : </translation>
    </message>
    <message>
        <source>Maximum possible addresses reached. (15)</source>
        <translation>Le nombre maximal d&apos;adresses est atteint. (15)</translation>
    </message>
    <message>
        <source>Choose one of your addresses</source>
        <translation>Choisir une de vos adresses</translation>
    </message>
    <message>
        <source>Paste from the clipboard</source>
        <translation>Coller depuis le presse-papiers</translation>
    </message>
    <message>
        <source>Multisignature address %1 has been added to the wallet.%2
Send the redeem below for other owners to import:
%3</source>
        <translation>L&apos;adresse multisignature %1 est maintenant dans le portefeuille.%2
Envoyez ce script aux autres propriétaires pour qu&apos;ils l&apos;importent :
%3</translation>
    </message>
    <message>
        <source>Vout Position: </source>
        <translation>Sortie : </translation>
    </message>
    <message>
        <source>Amount: </source>
        <translation>Montant : </translation>
    </message>
    <message>
        <source>Invalid Tx Hash.</source>
        <translation>Identifiant de transaction non valide.</translation>
    </message>
    <message>
        <source>Transaction has successfully created with a fee of %1.
The transaction has been automatically imported to the sign tab.
Please continue on to sign the tx from this wallet, to access the hex to send to other owners.</source>
        <translation>La transaction est créée, avec des frais de %1.
Elle se trouve déjà dans l&apos;onglet de signature.
Signez-la là avec ce portefeuille pour obtenir le texte à envoyer aux autres propriétaires.</translation>
    </message>
    <message>
        <source>Maximum (15)</source>
        <translation>Maximum (15)</translation>
    </message>
    <message>
        <source>This transaction is ready to commit. 
The commit button in now enabled.</source>
        <translation>Cette transaction a toutes ses signatures.
Vous pouvez maintenant l&apos;envoyer.</translation>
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
        <translation>Complète : oui !
Vous pouvez maintenant envoyer la transaction.
Elle sera alors publiée, et les pièces iront à leurs destinataires.
ATTENTION : L&apos;ENVOI EST DÉFINITIF ET NE PEUT PAS ÊTRE ANNULÉ.
Identifiant de transaction :
%1
Transaction (hex) :
%2</translation>
    </message>
    <message>
        <source>Complete: false.
You may now send the hex below to another owner to sign.
Keep in mind the transaction must be passed from one owner to the next for signing.
Ensure all owners have imported the redeem before trying to sign. (besides creator)
Tx Hex: %1</source>
        <translation>Complète : non.
Envoyez le texte ci-dessous à un autre propriétaire pour qu&apos;il signe.
La transaction doit passer d&apos;un propriétaire au suivant.
Tous doivent avoir importé le script auparavant (sauf celui qui a créé l&apos;adresse).
Transaction (hex) : %1</translation>
    </message>
    <message>
        <source>Transaction has been successfully published with transaction ID:
 %1</source>
        <translation>La transaction est publiée. Son identifiant est :
 %1</translation>
    </message>
    <message>
        <source>Import box empty!</source>
        <translation>Le champ d&apos;importation est vide !</translation>
    </message>
    <message>
        <source>This is not a whole redeem text. Please copy it again.</source>
        <translation>Ce n&apos;est pas le script entier. Veuillez le copier de nouveau.</translation>
    </message>
    <message>
        <source>The wallet already contains this script</source>
        <translation>Le portefeuille contient déjà ce script</translation>
    </message>
    <message>
        <source>Failure: address invalid or already exists</source>
        <translation>Échec : l&apos;adresse n&apos;est pas valide ou existe déjà</translation>
    </message>
    <message>
        <source>Failure: unable to add address as watch only</source>
        <translation>Échec : impossible d&apos;observer l&apos;adresse</translation>
    </message>
    <message>
        <source>The wallet cannot be written.</source>
        <translation>Le portefeuille ne peut pas être enregistré.</translation>
    </message>
    <message>
        <source>The address is in the wallet, but some of its transactions may be missing. The next start looks for them again.</source>
        <translation>L&apos;adresse est dans le portefeuille, mais certaines de ses transactions peuvent manquer. Le prochain démarrage les cherchera de nouveau.</translation>
    </message>
    <message>
        <source>Coins unavailable (unconfirmed/spent)</source>
        <translation>Pièces indisponibles (non confirmées ou dépensées)</translation>
    </message>
    <message>
        <source>Not enough VRX provided as input to complete transaction (including fee).</source>
        <translation>Les entrées ne suffisent pas pour la transaction et ses frais.</translation>
    </message>
    <message>
        <source>Could not find address for destination.</source>
        <translation>Une entrée n&apos;a pas d&apos;adresse.</translation>
    </message>
    <message>
        <source>Some of the coins do not belong to a shared address.</source>
        <translation>Certaines des pièces n&apos;appartiennent pas à une adresse partagée.</translation>
    </message>
    <message>
        <source>could not redeem</source>
        <translation>Le portefeuille ne connaît pas le script de l&apos;adresse</translation>
    </message>
    <message>
        <source>Could not extract destinations from redeem script.</source>
        <translation>Le script de l&apos;adresse ne nomme aucun propriétaire.</translation>
    </message>
    <message>
        <source>txin could not be found</source>
        <translation>Une entrée est introuvable</translation>
    </message>
    <message>
        <source>txin is unconfirmed</source>
        <translation>Une entrée n&apos;est pas encore confirmée</translation>
    </message>
    <message>
        <source>Invalid private key</source>
        <translation>Clé privée non valide</translation>
    </message>
    <message>
        <source>Private key outside allowed range</source>
        <translation>Clé privée hors des limites permises</translation>
    </message>
    <message>
        <source>a script without an address</source>
        <translation>un script sans adresse</translation>
    </message>
    <message>
        <source>From %1: %2</source>
        <translation>De %1 : %2</translation>
    </message>
    <message>
        <source>Back to %1: %2</source>
        <translation>Retour à %1 : %2</translation>
    </message>
    <message>
        <source>To %1: %2</source>
        <translation>À %1 : %2</translation>
    </message>
    <message>
        <source>Fee: %1</source>
        <translation>Frais : %1</translation>
    </message>
    <message>
        <source>Address mismatch! Inputs must originate from the same multisignature address.</source>
        <translation>Adresses différentes ! Toutes les entrées doivent venir de la même adresse multisignature.</translation>
    </message>
    <message>
        <source>Not enough VRX provided to cover fee</source>
        <translation>Les entrées ne couvrent pas les frais</translation>
    </message>
    <message>
        <source>Failed to decode transaction hex!</source>
        <translation>La transaction est illisible !</translation>
    </message>
    <message>
        <source>No node would accept this transaction.</source>
        <translation>Aucun nœud n&apos;accepterait cette transaction.</translation>
    </message>
    <message>
        <source>There is no key here that could sign this transaction.</source>
        <translation>Il n&apos;y a ici aucune clé qui pourrait signer cette transaction.</translation>
    </message>
    <message>
        <source>Error: Your wallet is locked. Please enter the wallet passphrase first.</source>
        <translation>Erreur : votre portefeuille est verrouillé. Saisissez d&apos;abord la phrase de passe.</translation>
    </message>
    <message>
        <source>The other owners can spend its money without you.</source>
        <translation>Les autres propriétaires peuvent dépenser l&apos;argent de cette adresse sans vous.</translation>
    </message>
    <message>
        <source>Transaction too large</source>
        <translation>Transaction trop volumineuse</translation>
    </message>
</context>
<context>
    <name>OpenURIDialog</name>
    <message>
        <source>Open URI</source>
        <translation>Ouvrir un URI</translation>
    </message>
    <message>
        <source>Open payment request from URI or file</source>
        <translation>Ouvrir une demande de paiement à partir d&apos;un URI ou d&apos;un fichier</translation>
    </message>
    <message>
        <source>URI:</source>
        <translation>URI :</translation>
    </message>
    <message>
        <source>Select payment request file</source>
        <translation>Choisir le fichier d&apos;une demande de paiement</translation>
    </message>
    <message>
        <source>Select payment request file to open</source>
        <translation>Choisir la demande de paiement à ouvrir</translation>
    </message>
</context>
<context>
    <name>OptionsDialog</name>
    <message>
        <source>Options</source>
        <translation>Options</translation>
    </message>
    <message>
        <source>&amp;Main</source>
        <translation>&amp;Général</translation>
    </message>
    <message>
        <source>Automatically start Varnex after logging in to the system.</source>
        <translation>Démarrer Varnex automatiquement après l&apos;ouverture de session.</translation>
    </message>
    <message>
        <source>&amp;Start Varnex on system login</source>
        <translation>&amp;Démarrer Varnex à l&apos;ouverture de session</translation>
    </message>
    <message>
        <source>Size of da&amp;tabase cache</source>
        <translation>Taille du &amp;cache de la base de données</translation>
    </message>
    <message>
        <source>MB</source>
        <translation>Mo</translation>
    </message>
    <message>
        <source>Number of script &amp;verification threads</source>
        <translation>Nombre de fils de &amp;vérification des scripts</translation>
    </message>
    <message>
        <source>(0 = auto, &lt;0 = leave that many cores free)</source>
        <translation>(0 = automatique, &lt;0 = laisser autant de cœurs libres)</translation>
    </message>
    <message>
        <source>W&amp;allet</source>
        <translation>Porte&amp;feuille</translation>
    </message>
    <message>
        <source>Stake split &amp;threshold:</source>
        <translation>&amp;Seuil de division des mises :</translation>
    </message>
    <message>
        <source>Expert</source>
        <translation>Expert</translation>
    </message>
    <message>
        <source>Whether to show coin control features or not.</source>
        <translation>Afficher ou non le contrôle des pièces.</translation>
    </message>
    <message>
        <source>Enable coin contro&amp;l features</source>
        <translation>Activer le &amp;contrôle des pièces</translation>
    </message>
    <message>
        <source>Show additional tab listing all your masternodes in first sub-tab&lt;br/&gt;and all masternodes on the network in second sub-tab.</source>
        <translation>Afficher un onglet de plus avec vos masternodes,&lt;br/&gt;puis tous les masternodes du réseau.</translation>
    </message>
    <message>
        <source>Show Masternodes Ta&amp;b</source>
        <translation>Afficher l&apos;onglet des &amp;masternodes</translation>
    </message>
    <message>
        <source>If you disable the spending of unconfirmed change, the change from a transaction&lt;br/&gt;cannot be used until that transaction has at least one confirmation.&lt;br/&gt;This also affects how your balance is computed.</source>
        <translation>Sans cette option, la monnaie rendue d&apos;une transaction ne peut servir&lt;br/&gt;avant que celle-ci ait au moins une confirmation.&lt;br/&gt;Cela change aussi le calcul de votre solde.</translation>
    </message>
    <message>
        <source>&amp;Spend unconfirmed change</source>
        <translation>&amp;Dépenser la monnaie non confirmée</translation>
    </message>
    <message>
        <source>&amp;Network</source>
        <translation>&amp;Réseau</translation>
    </message>
    <message>
        <source>Automatically open the Varnex client port on the router. This only works when your router supports UPnP and it is enabled.</source>
        <translation>Ouvrir automatiquement le port de Varnex sur le routeur. Cela ne fonctionne que si votre routeur prend en charge l&apos;UPnP et qu&apos;il est activé.</translation>
    </message>
    <message>
        <source>Map port using &amp;UPnP</source>
        <translation>Rediriger le port avec &amp;UPnP</translation>
    </message>
    <message>
        <source>Accept connections from outside</source>
        <translation>Accepter les connexions de l&apos;extérieur</translation>
    </message>
    <message>
        <source>Allow incomin&amp;g connections</source>
        <translation>Autoriser les connexions &amp;entrantes</translation>
    </message>
    <message>
        <source>Connect to the Varnex network through a SOCKS5 proxy.</source>
        <translation>Se connecter au réseau Varnex par un proxy SOCKS5.</translation>
    </message>
    <message>
        <source>Connect through SOCKS5 pro&amp;xy (default proxy):</source>
        <translation>Se connecter par un pro&amp;xy SOCKS5 (par défaut) :</translation>
    </message>
    <message>
        <source>Proxy &amp;IP:</source>
        <translation>&amp;IP du proxy :</translation>
    </message>
    <message>
        <source>IP address of the proxy (e.g. IPv4: 127.0.0.1 / IPv6: ::1)</source>
        <translation>Adresse IP du proxy (par ex. IPv4 : 127.0.0.1 / IPv6 : ::1)</translation>
    </message>
    <message>
        <source>&amp;Port:</source>
        <translation>&amp;Port :</translation>
    </message>
    <message>
        <source>Port of the proxy (e.g. 9050)</source>
        <translation>Port du proxy (par ex. 9050)</translation>
    </message>
    <message>
        <source>Incoming connections do not go through the proxy. Others may see your IP address.</source>
        <translation>Les connexions entrantes ne passent pas par le proxy. D&apos;autres peuvent voir votre adresse IP.</translation>
    </message>
    <message>
        <source>&amp;Window</source>
        <translation>Fe&amp;nêtre</translation>
    </message>
    <message>
        <source>Show only a tray icon after minimizing the window.</source>
        <translation>N&apos;afficher qu&apos;une icône dans la zone de notification après la réduction de la fenêtre.</translation>
    </message>
    <message>
        <source>Minimize to the &amp;tray instead of the taskbar</source>
        <translation>Réduire dans la &amp;zone de notification au lieu de la barre des tâches</translation>
    </message>
    <message>
        <source>Minimize instead of exit the application when the window is closed. When this option is enabled, the application will be closed only after selecting Quit in the menu.</source>
        <translation>Réduire l&apos;application au lieu de la quitter quand la fenêtre est fermée. Elle ne se terminera alors que par « Quitter » dans le menu.</translation>
    </message>
    <message>
        <source>M&amp;inimize on close</source>
        <translation>Rédu&amp;ire à la fermeture</translation>
    </message>
    <message>
        <source>&amp;Display</source>
        <translation>&amp;Affichage</translation>
    </message>
    <message>
        <source>User Interface &amp;language:</source>
        <translation>Lang&amp;ue de l&apos;interface :</translation>
    </message>
    <message>
        <source>The user interface language can be set here. This setting will take effect after restarting Varnex.</source>
        <translation>La langue de l&apos;interface se choisit ici. Elle prendra effet après le redémarrage de Varnex.</translation>
    </message>
    <message>
        <source>&amp;Unit to show amounts in:</source>
        <translation>Unité &amp;des montants :</translation>
    </message>
    <message>
        <source>Choose the default subdivision unit to show in the interface and when sending coins.</source>
        <translation>L&apos;unité dans laquelle les montants sont affichés et saisis lors d&apos;un envoi.</translation>
    </message>
    <message>
        <source>Decimal digi&amp;ts</source>
        <translation>Déci&amp;males</translation>
    </message>
    <message>
        <source>Hide empty balances</source>
        <translation>Masquer les soldes vides</translation>
    </message>
    <message>
        <source>&amp;Hide empty balances</source>
        <translation>Masquer les soldes &amp;vides</translation>
    </message>
    <message>
        <source>Third party URLs (e.g. a block explorer) that appear in the transactions tab as context menu items. %s in the URL is replaced by transaction hash. Multiple URLs are separated by vertical bar |.</source>
        <translation>URL de tiers (par ex. un explorateur de blocs) qui apparaissent dans le menu contextuel des transactions. %s est remplacé par l&apos;identifiant de la transaction. Plusieurs URL sont séparées par une barre verticale |.</translation>
    </message>
    <message>
        <source>Third &amp;party transaction URLs</source>
        <translation>URL de transa&amp;ctions tierces</translation>
    </message>
    <message>
        <source>Active command-line options that override above options:</source>
        <translation>Options de ligne de commande actives qui remplacent celles ci-dessus :</translation>
    </message>
    <message>
        <source>Reset all client options to default.</source>
        <translation>Rétablir les valeurs par défaut de toutes les options.</translation>
    </message>
    <message>
        <source>&amp;Reset Options</source>
        <translation>Réini&amp;tialiser</translation>
    </message>
    <message>
        <source>&amp;OK</source>
        <translation>&amp;OK</translation>
    </message>
    <message>
        <source>&amp;Cancel</source>
        <translation>Annu&amp;ler</translation>
    </message>
    <message>
        <source>default</source>
        <translation>par défaut</translation>
    </message>
    <message>
        <source>none</source>
        <translation>aucune</translation>
    </message>
    <message>
        <source>Client restart required to activate changes.</source>
        <translation>Un redémarrage est nécessaire pour appliquer les changements.</translation>
    </message>
    <message>
        <source>The supplied proxy address is invalid.</source>
        <translation>L&apos;adresse du proxy n&apos;est pas valide.</translation>
    </message>
    <message>
        <source>The supplied proxy port is invalid.</source>
        <translation>Le port du proxy n&apos;est pas valide.</translation>
    </message>
    <message>
        <source>The supplied proxy settings are invalid.</source>
        <translation>Ce proxy n&apos;est pas utilisable.</translation>
    </message>
    <message>
        <source>This change would require a client restart.</source>
        <translation>Ce changement demande un redémarrage.</translation>
    </message>
    <message>
        <source>Client will be shutdown, do you want to proceed?</source>
        <translation>Le programme va s&apos;arrêter. Voulez-vous continuer ?</translation>
    </message>
    <message>
        <source>Confirm options reset</source>
        <translation>Réinitialiser les options ?</translation>
    </message>
    <message>
        <source>The start at login could not be changed.</source>
        <translation>Le démarrage à l&apos;ouverture de session n&apos;a pas pu être modifié.</translation>
    </message>
</context>
<context>
    <name>OverviewPage</name>
    <message>
        <source>OVERVIEW</source>
        <translation>APERÇU</translation>
    </message>
    <message>
        <source>Balance</source>
        <translation>Solde</translation>
    </message>
    <message>
        <source>The displayed information may be out of date. Your wallet automatically synchronizes with the Varnex network after a connection is established, but this process has not completed yet.</source>
        <translation>Les informations affichées ne sont peut-être plus à jour. Votre portefeuille se synchronise de lui-même avec le réseau Varnex dès qu&apos;il est connecté, mais ce n&apos;est pas encore terminé.</translation>
    </message>
    <message>
        <source>(out of sync)</source>
        <translation>(non synchronisé)</translation>
    </message>
    <message>
        <source>Spendable:</source>
        <translation>Dépensable :</translation>
    </message>
    <message>
        <source>Watch-only:</source>
        <translation>Observé :</translation>
    </message>
    <message>
        <source>Available</source>
        <translation>Disponible</translation>
    </message>
    <message>
        <source>Your current spendable balance</source>
        <translation>Ce que vous pouvez dépenser maintenant</translation>
    </message>
    <message>
        <source>Your current balance in watch-only addresses</source>
        <translation>Solde des adresses observées</translation>
    </message>
    <message>
        <source>Pending</source>
        <translation>En attente</translation>
    </message>
    <message>
        <source>Total of transactions that have yet to be confirmed, and do not yet count toward the spendable balance</source>
        <translation>Total des transactions non encore confirmées, qui ne peuvent pas encore être dépensées</translation>
    </message>
    <message>
        <source>Unconfirmed transactions to watch-only addresses</source>
        <translation>Transactions non confirmées vers des adresses observées</translation>
    </message>
    <message>
        <source>Immature</source>
        <translation>Immature</translation>
    </message>
    <message>
        <source>Staked or masternode rewards that has not yet matured</source>
        <translation>Récompenses qui ne peuvent pas encore être dépensées</translation>
    </message>
    <message>
        <source>Staked or masternode rewards in watch-only addresses that has not yet matured</source>
        <translation>Récompenses d&apos;adresses observées qui ne peuvent pas encore être dépensées</translation>
    </message>
    <message>
        <source>Locked VRX or Masternode collaterals.</source>
        <translation>VRX verrouillés ou cautions de masternodes.</translation>
    </message>
    <message>
        <source>Locked:</source>
        <translation>Verrouillé :</translation>
    </message>
    <message>
        <source>Current locked balance in watch-only addresses</source>
        <translation>Solde verrouillé des adresses observées</translation>
    </message>
    <message>
        <source>Total</source>
        <translation>Total</translation>
    </message>
    <message>
        <source>Your current total balance</source>
        <translation>Votre solde total</translation>
    </message>
    <message>
        <source>Current total balance in watch-only addresses</source>
        <translation>Solde total des adresses observées</translation>
    </message>
    <message>
        <source>Recent transactions</source>
        <translation>Dernières transactions</translation>
    </message>
</context>
<context>
    <name>PaymentServer</name>
    <message>
        <source>Payment request rejected</source>
        <translation>Demande de paiement refusée</translation>
    </message>
    <message>
        <source>Payment request error</source>
        <translation>Erreur de demande de paiement</translation>
    </message>
    <message>
        <source>Unverified payment requests to custom payment scripts are unsupported.</source>
        <translation>Les demandes de paiement non vérifiées vers des scripts de paiement personnalisés ne sont pas prises en charge.</translation>
    </message>
    <message>
        <source>The requested payment amount is more than there is.</source>
        <translation>Le montant demandé dépasse tout ce qui existe.</translation>
    </message>
    <message>
        <source>Requested payment amount of %1 is too small (considered dust).</source>
        <translation>Le montant demandé de %1 est trop petit (considéré comme poussière).</translation>
    </message>
    <message>
        <source>Payment request is not initialized.</source>
        <translation>La demande de paiement n&apos;est pas initialisée.</translation>
    </message>
    <message>
        <source>Payment request network doesn&apos;t match client network.</source>
        <translation>La demande de paiement ne concerne pas le réseau de ce programme.</translation>
    </message>
    <message>
        <source>Payment request has expired.</source>
        <translation>La demande de paiement a expiré.</translation>
    </message>
    <message>
        <source>Cannot start varnex: click-to-pay handler</source>
        <translation>Impossible de démarrer la prise en charge des liens varnex:</translation>
    </message>
    <message>
        <source>URI handling</source>
        <translation>Traitement d&apos;un URI</translation>
    </message>
    <message>
        <source>URI cannot be parsed! This can be caused by an invalid VRX address or malformed URI parameters.</source>
        <translation>L&apos;URI ne peut pas être lu ! La cause peut être une adresse VRX invalide ou des paramètres mal formés.</translation>
    </message>
    <message>
        <source>Invalid payment address %1</source>
        <translation>Adresse de paiement invalide %1</translation>
    </message>
    <message>
        <source>Payment request fetch URL is invalid: %1</source>
        <translation>L&apos;URL de la demande de paiement est invalide : %1</translation>
    </message>
    <message>
        <source>Payment request file handling</source>
        <translation>Traitement d&apos;un fichier de demande de paiement</translation>
    </message>
    <message>
        <source>Payment request file cannot be read! This can be caused by an invalid payment request file.</source>
        <translation>Le fichier de la demande de paiement ne peut pas être lu ! Il est peut-être invalide.</translation>
    </message>
    <message>
        <source>Payment acknowledged</source>
        <translation>Paiement confirmé</translation>
    </message>
    <message>
        <source>Refund from %1</source>
        <translation>Remboursement de %1</translation>
    </message>
    <message>
        <source>Payment request %1 is too large (%2 bytes, allowed %3 bytes).</source>
        <translation>La demande de paiement %1 est trop grande (%2 octets, %3 octets autorisés).</translation>
    </message>
    <message>
        <source>Payment request DoS protection</source>
        <translation>Protection contre les demandes de paiement trop grandes</translation>
    </message>
    <message>
        <source>Error communicating with %1: %2</source>
        <translation>Erreur de communication avec %1 : %2</translation>
    </message>
    <message>
        <source>Network request error</source>
        <translation>Erreur de requête réseau</translation>
    </message>
    <message>
        <source>Payment request cannot be parsed!</source>
        <translation>La demande de paiement ne peut pas être lue !</translation>
    </message>
    <message>
        <source>Bad response from server %1</source>
        <translation>Mauvaise réponse du serveur %1</translation>
    </message>
    <message>
        <source>Your payment was sent. Do not pay again, but ask the shop whether it has arrived.</source>
        <translation>Votre paiement a été envoyé. Ne payez pas une seconde fois : demandez au commerçant s’il est arrivé.</translation>
    </message>
    <message>
        <source>Connection timed out</source>
        <translation>Délai de connexion dépassé</translation>
    </message>
</context>
<context>
    <name>PeerTableModel</name>
    <message>
        <source>Address/Hostname</source>
        <translation>Adresse/Hôte</translation>
    </message>
    <message>
        <source>Version</source>
        <translation>Version</translation>
    </message>
    <message>
        <source>Ping Time</source>
        <translation>Temps de réponse</translation>
    </message>
</context>
<context>
    <name>QObject</name>
    <message>
        <source>Enter a VRX address (e.g. %1)</source>
        <translation>Saisir une adresse VRX (par ex. %1)</translation>
    </message>
    <message>
        <source>%1 d</source>
        <translation>%1 j</translation>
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
        <translation>RÉSEAU</translation>
    </message>
    <message>
        <source>BLOOM</source>
        <translation>BLOOM</translation>
    </message>
    <message>
        <source>UNKNOWN</source>
        <translation>INCONNU</translation>
    </message>
    <message>
        <source>None</source>
        <translation>Aucun</translation>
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
        <translation>Montant</translation>
    </message>
    <message>
        <source>Please wait...</source>
        <translation>Veuillez patienter…</translation>
    </message>
    <message>
        <source>Error: Specified data directory &quot;%1&quot; does not exist.</source>
        <translation>Erreur : le dossier de données « %1 » n&apos;existe pas.</translation>
    </message>
    <message>
        <source>Error: Cannot parse configuration file: %1. Only use key=value syntax.</source>
        <translation>Erreur : impossible de lire le fichier de configuration : %1. N&apos;utilisez que la forme clé=valeur.</translation>
    </message>
    <message>
        <source>Error: Invalid combination of -regtest and -testnet.</source>
        <translation>Erreur : -regtest et -testnet ne peuvent pas être utilisés ensemble.</translation>
    </message>
    <message>
        <source>Error: Cannot write to data directory %1</source>
        <translation>Erreur : impossible d&apos;écrire dans le dossier de données %1</translation>
    </message>
    <message>
        <source>Error reading masternode configuration file: %1</source>
        <translation>Erreur de lecture de la configuration des masternodes : %1</translation>
    </message>
    <message>
        <source>A fatal error occurred. Varnex can no longer continue safely and will quit.</source>
        <translation>Une erreur fatale est survenue. Varnex ne peut pas continuer sans risque et va s&apos;arrêter.</translation>
    </message>
    <message>
        <source>Error</source>
        <translation>Erreur</translation>
    </message>
    <message>
        <source>Warning</source>
        <translation>Avertissement</translation>
    </message>
    <message>
        <source>Information</source>
        <translation>Information</translation>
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
        <translation>&amp;Enregistrer l&apos;image…</translation>
    </message>
    <message>
        <source>&amp;Copy Image</source>
        <translation>&amp;Copier l&apos;image</translation>
    </message>
    <message>
        <source>Save QR Code</source>
        <translation>Enregistrer le code QR</translation>
    </message>
    <message>
        <source>PNG Image (*.png)</source>
        <translation>Image PNG (*.png)</translation>
    </message>
    <message>
        <source>The image could not be saved to %1.</source>
        <translation>L&apos;image n&apos;a pas pu être enregistrée dans %1.</translation>
    </message>
</context>
<context>
    <name>RPCConsole</name>
    <message>
        <source>Tools window</source>
        <translation>Outils</translation>
    </message>
    <message>
        <source>&amp;Information</source>
        <translation>&amp;Informations</translation>
    </message>
    <message>
        <source>General</source>
        <translation>Général</translation>
    </message>
    <message>
        <source>Client name</source>
        <translation>Nom du programme</translation>
    </message>
    <message>
        <source>N/A</source>
        <translation>n/d</translation>
    </message>
    <message>
        <source>Client version</source>
        <translation>Version du programme</translation>
    </message>
    <message>
        <source>Using OpenSSL version</source>
        <translation>Version d&apos;OpenSSL</translation>
    </message>
    <message>
        <source>Using BerkeleyDB version</source>
        <translation>Version de BerkeleyDB</translation>
    </message>
    <message>
        <source>Build date</source>
        <translation>Date de compilation</translation>
    </message>
    <message>
        <source>Startup time</source>
        <translation>Démarré le</translation>
    </message>
    <message>
        <source>Network</source>
        <translation>Réseau</translation>
    </message>
    <message>
        <source>Name</source>
        <translation>Nom</translation>
    </message>
    <message>
        <source>Number of connections</source>
        <translation>Nombre de connexions</translation>
    </message>
    <message>
        <source>Number of Masternodes</source>
        <translation>Nombre de masternodes</translation>
    </message>
    <message>
        <source>Block chain</source>
        <translation>Chaîne de blocs</translation>
    </message>
    <message>
        <source>Current number of blocks</source>
        <translation>Nombre de blocs</translation>
    </message>
    <message>
        <source>Last block time</source>
        <translation>Heure du dernier bloc</translation>
    </message>
    <message>
        <source>Debug log file</source>
        <translation>Fichier journal</translation>
    </message>
    <message>
        <source>Open the Varnex debug log file from the current data directory. This can take a few seconds for large log files.</source>
        <translation>Ouvre le fichier journal de Varnex du dossier de données. Cela peut prendre quelques secondes si le fichier est grand.</translation>
    </message>
    <message>
        <source>&amp;Open</source>
        <translation>Ou&amp;vrir</translation>
    </message>
    <message>
        <source>&amp;Console</source>
        <translation>&amp;Console</translation>
    </message>
    <message>
        <source>Clear console</source>
        <translation>Vider la console</translation>
    </message>
    <message>
        <source>&amp;Network Traffic</source>
        <translation>&amp;Trafic réseau</translation>
    </message>
    <message>
        <source>C&amp;lear</source>
        <translation>&amp;Effacer</translation>
    </message>
    <message>
        <source>Totals</source>
        <translation>Totaux</translation>
    </message>
    <message>
        <source>Received</source>
        <translation>Reçu</translation>
    </message>
    <message>
        <source>Sent</source>
        <translation>Envoyé</translation>
    </message>
    <message>
        <source>&amp;Peers</source>
        <translation>&amp;Pairs</translation>
    </message>
    <message>
        <source>Select a peer to view detailed information.</source>
        <translation>Choisissez un pair pour en savoir plus.</translation>
    </message>
    <message>
        <source>Direction</source>
        <translation>Direction</translation>
    </message>
    <message>
        <source>Protocol</source>
        <translation>Protocole</translation>
    </message>
    <message>
        <source>Version</source>
        <translation>Version</translation>
    </message>
    <message>
        <source>Services</source>
        <translation>Services</translation>
    </message>
    <message>
        <source>Starting Height</source>
        <translation>Hauteur au début</translation>
    </message>
    <message>
        <source>Sync Height</source>
        <translation>Hauteur annoncée</translation>
    </message>
    <message>
        <source>Ban Score</source>
        <translation>Points de pénalité</translation>
    </message>
    <message>
        <source>Connection Time</source>
        <translation>Connecté depuis</translation>
    </message>
    <message>
        <source>Last Send</source>
        <translation>Dernier envoi il y a</translation>
    </message>
    <message>
        <source>Last Receive</source>
        <translation>Dernière réception il y a</translation>
    </message>
    <message>
        <source>Bytes Sent</source>
        <translation>Données envoyées</translation>
    </message>
    <message>
        <source>Bytes Received</source>
        <translation>Données reçues</translation>
    </message>
    <message>
        <source>Ping Time</source>
        <translation>Temps de réponse</translation>
    </message>
    <message>
        <source>&amp;Wallet Repair</source>
        <translation>Réparation du p&amp;ortefeuille</translation>
    </message>
    <message>
        <source>Wallet repair options.</source>
        <translation>Réparer le portefeuille.</translation>
    </message>
    <message>
        <source>The buttons below will restart the wallet with command-line options to repair the wallet, fix issues with corrupt blockhain files or missing/obsolete transactions.</source>
        <translation>Chacun de ces boutons redémarre le programme avec une option qui répare le portefeuille, les fichiers abîmés de la chaîne de blocs, ou les transactions manquantes ou périmées.</translation>
    </message>
    <message>
        <source>Wallet In Use:</source>
        <translation>Portefeuille utilisé :</translation>
    </message>
    <message>
        <source>Salvage wallet</source>
        <translation>Sauver le portefeuille</translation>
    </message>
    <message>
        <source>Attempt to recover private keys from a corrupt wallet.dat.</source>
        <translation>Essaie de retrouver les clés privées d&apos;un fichier wallet.dat abîmé.</translation>
    </message>
    <message>
        <source>Rescan blockchain files</source>
        <translation>Relire la chaîne de blocs</translation>
    </message>
    <message>
        <source>Rescan the block chain for missing wallet transactions.</source>
        <translation>Cherche dans la chaîne de blocs les transactions qui manquent au portefeuille.</translation>
    </message>
    <message>
        <source>Recover transactions 1</source>
        <translation>Retrouver les transactions 1</translation>
    </message>
    <message>
        <source>Recover transactions from blockchain (keep meta-data, e.g. account owner).</source>
        <translation>Relit toutes les transactions de la chaîne (garde les données annexes, comme le compte).</translation>
    </message>
    <message>
        <source>Recover transactions 2</source>
        <translation>Retrouver les transactions 2</translation>
    </message>
    <message>
        <source>Recover transactions from blockchain (drop meta-data).</source>
        <translation>Relit toutes les transactions de la chaîne (perd les données annexes).</translation>
    </message>
    <message>
        <source>Upgrade wallet format</source>
        <translation>Moderniser le format</translation>
    </message>
    <message>
        <source>Upgrade wallet to latest format on startup. (Note: this is NOT an update of the wallet itself!)</source>
        <translation>Met le portefeuille au dernier format au démarrage. (Ce n&apos;est PAS une mise à jour du programme !)</translation>
    </message>
    <message>
        <source>Rebuild index</source>
        <translation>Reconstruire l&apos;index</translation>
    </message>
    <message>
        <source>Rebuild block chain index from current blk000??.dat files.</source>
        <translation>Reconstruit l&apos;index de la chaîne de blocs à partir des fichiers blk000??.dat.</translation>
    </message>
    <message>
        <source>Delete local Blockchain Folders</source>
        <translation>Supprimer la chaîne de blocs</translation>
    </message>
    <message>
        <source>Deletes all local blockchain folders so the wallet synchronizes from scratch.</source>
        <translation>Supprime tous les dossiers de la chaîne de blocs, que le portefeuille téléchargera de nouveau.</translation>
    </message>
    <message>
        <source>In:</source>
        <translation>Entrantes :</translation>
    </message>
    <message>
        <source>Out:</source>
        <translation>Sortantes :</translation>
    </message>
    <message>
        <source>Welcome to the Varnex RPC console.</source>
        <translation>Bienvenue dans la console RPC de Varnex.</translation>
    </message>
    <message>
        <source>Use up and down arrows to navigate history, and &lt;b&gt;Ctrl-L&lt;/b&gt; to clear screen.</source>
        <translation>Les flèches haut et bas rappellent les commandes précédentes, &lt;b&gt;Ctrl-L&lt;/b&gt; vide l&apos;écran.</translation>
    </message>
    <message>
        <source>Type &lt;b&gt;help&lt;/b&gt; for an overview of available commands.</source>
        <translation>Tapez &lt;b&gt;help&lt;/b&gt; pour voir toutes les commandes.</translation>
    </message>
    <message>
        <source>%1 B</source>
        <translation>%1 o</translation>
    </message>
    <message>
        <source>%1 KB</source>
        <translation>%1 Ko</translation>
    </message>
    <message>
        <source>%1 MB</source>
        <translation>%1 Mo</translation>
    </message>
    <message>
        <source>%1 GB</source>
        <translation>%1 Go</translation>
    </message>
    <message>
        <source>Confirm resync Blockchain</source>
        <translation>Télécharger de nouveau la chaîne de blocs</translation>
    </message>
    <message>
        <source>This will delete your local blockchain folders and the wallet will synchronize the complete Blockchain from scratch.&lt;br /&gt;&lt;br /&gt;</source>
        <translation>Les dossiers de la chaîne de blocs seront supprimés, et le portefeuille téléchargera de nouveau toute la chaîne.&lt;br /&gt;&lt;br /&gt;</translation>
    </message>
    <message>
        <source>This needs quite some time and downloads a lot of data.&lt;br /&gt;&lt;br /&gt;</source>
        <translation>Cela prend du temps et télécharge beaucoup de données.&lt;br /&gt;&lt;br /&gt;</translation>
    </message>
    <message>
        <source>Your transactions and funds will be visible again after the download has completed.&lt;br /&gt;&lt;br /&gt;</source>
        <translation>Vos transactions et vos fonds seront de nouveau visibles à la fin du téléchargement.&lt;br /&gt;&lt;br /&gt;</translation>
    </message>
    <message>
        <source>Do you want to continue?.&lt;br /&gt;</source>
        <translation>Voulez-vous continuer ?&lt;br /&gt;</translation>
    </message>
    <message>
        <source>never</source>
        <translation>jamais</translation>
    </message>
    <message>
        <source>via %1</source>
        <translation>via %1</translation>
    </message>
    <message>
        <source>Inbound</source>
        <translation>Entrante</translation>
    </message>
    <message>
        <source>Outbound</source>
        <translation>Sortante</translation>
    </message>
    <message>
        <source>Fetching...</source>
        <translation>Demande en cours…</translation>
    </message>
    <message>
        <source>Unknown</source>
        <translation>Inconnue</translation>
    </message>
</context>
<context>
    <name>ReceiveCoinsDialog</name>
    <message>
        <source>RECEIVE</source>
        <translation>RECEVOIR</translation>
    </message>
    <message>
        <source>Use this form to request payments. All fields are &lt;b&gt;optional&lt;/b&gt;.</source>
        <translation>Utilisez ce formulaire pour demander des paiements. Tous les champs sont &lt;b&gt;facultatifs&lt;/b&gt;.</translation>
    </message>
    <message>
        <source>An optional label to associate with the new receiving address.</source>
        <translation>Une étiquette facultative pour la nouvelle adresse de réception.</translation>
    </message>
    <message>
        <source>&amp;Label:</source>
        <translation>&amp;Libellé :</translation>
    </message>
    <message>
        <source>An optional amount to request. Leave this empty or zero to not request a specific amount.</source>
        <translation>Un montant facultatif. Laissez vide ou à zéro pour ne pas demander de montant précis.</translation>
    </message>
    <message>
        <source>&amp;Amount:</source>
        <translation>&amp;Montant :</translation>
    </message>
    <message>
        <source>An optional message to attach to the payment request, which will be displayed when the request is opened. Note: The message will not be sent with the payment over the Varnex network.</source>
        <translation>Un message facultatif, affiché à l&apos;ouverture de la demande de paiement. Il ne sera pas envoyé avec le paiement sur le réseau Varnex.</translation>
    </message>
    <message>
        <source>&amp;Message:</source>
        <translation>Messa&amp;ge :</translation>
    </message>
    <message>
        <source>Reuse one of the previously used receiving addresses.&lt;br&gt;Reusing addresses has security and privacy issues.&lt;br&gt;Do not use this unless re-generating a payment request made before.</source>
        <translation>Réutiliser une adresse de réception déjà employée.&lt;br&gt;Cela nuit à la sécurité et à la vie privée.&lt;br&gt;À n&apos;utiliser que pour refaire une demande de paiement antérieure.</translation>
    </message>
    <message>
        <source>R&amp;euse an existing receiving address (not recommended)</source>
        <translation>Réutil&amp;iser une adresse de réception existante (déconseillé)</translation>
    </message>
    <message>
        <source>&amp;Request payment</source>
        <translation>&amp;Demander un paiement</translation>
    </message>
    <message>
        <source>Clear all fields of the form.</source>
        <translation>Vider tous les champs.</translation>
    </message>
    <message>
        <source>Clear</source>
        <translation>Effacer</translation>
    </message>
    <message>
        <source>Requested payments history</source>
        <translation>Historique des paiements demandés</translation>
    </message>
    <message>
        <source>Show the selected request (does the same as double clicking an entry)</source>
        <translation>Afficher la demande sélectionnée (comme un double-clic)</translation>
    </message>
    <message>
        <source>Show</source>
        <translation>Afficher</translation>
    </message>
    <message>
        <source>Remove the selected entries from the list</source>
        <translation>Retirer de la liste les entrées sélectionnées</translation>
    </message>
    <message>
        <source>Remove</source>
        <translation>Retirer</translation>
    </message>
    <message>
        <source>Copy label</source>
        <translation>Copier l&apos;étiquette</translation>
    </message>
    <message>
        <source>Copy message</source>
        <translation>Copier le message</translation>
    </message>
    <message>
        <source>Copy amount</source>
        <translation>Copier le montant</translation>
    </message>
    <message>
        <source>Copy address</source>
        <translation>Copier l&apos;adresse</translation>
    </message>
    <message>
        <source>New receiving address</source>
        <translation>Nouvelle adresse de réception</translation>
    </message>
    <message>
        <source>Could not unlock wallet.</source>
        <translation>Impossible de déverrouiller le portefeuille.</translation>
    </message>
    <message>
        <source>New key generation failed.</source>
        <translation>La génération d&apos;une nouvelle clé a échoué.</translation>
    </message>
</context>
<context>
    <name>ReceiveRequestDialog</name>
    <message>
        <source>QR Code</source>
        <translation>Code QR</translation>
    </message>
    <message>
        <source>Copy &amp;URI</source>
        <translation>Copier l&apos;&amp;URI</translation>
    </message>
    <message>
        <source>Copy &amp;Address</source>
        <translation>Copier l&apos;&amp;adresse</translation>
    </message>
    <message>
        <source>&amp;Save Image...</source>
        <translation>&amp;Enregistrer l&apos;image…</translation>
    </message>
    <message>
        <source>Request payment to %1</source>
        <translation>Demande de paiement à %1</translation>
    </message>
    <message>
        <source>Resulting URI too long, try to reduce the text for label / message.</source>
        <translation>L&apos;URI est trop longue ; essayez de raccourcir l&apos;étiquette ou le message.</translation>
    </message>
    <message>
        <source>Error encoding URI into QR Code.</source>
        <translation>Erreur lors du codage de l&apos;URI en code QR.</translation>
    </message>
    <message>
        <source>Payment information</source>
        <translation>Informations de paiement</translation>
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
        <translation>Montant</translation>
    </message>
    <message>
        <source>Label</source>
        <translation>Étiquette</translation>
    </message>
    <message>
        <source>Message</source>
        <translation>Message</translation>
    </message>
</context>
<context>
    <name>RecentRequestsTableModel</name>
    <message>
        <source>(no label)</source>
        <translation>(aucune étiquette)</translation>
    </message>
    <message>
        <source>(no message)</source>
        <translation>(aucun message)</translation>
    </message>
    <message>
        <source>(no amount)</source>
        <translation>(aucun montant)</translation>
    </message>
    <message>
        <source>Date</source>
        <translation>Date</translation>
    </message>
    <message>
        <source>Label</source>
        <translation>Étiquette</translation>
    </message>
    <message>
        <source>Address</source>
        <translation>Adresse</translation>
    </message>
    <message>
        <source>Message</source>
        <translation>Message</translation>
    </message>
</context>
<context>
    <name>SendCoinsDialog</name>
    <message>
        <source>Send Coins</source>
        <translation>Envoyer des pièces</translation>
    </message>
    <message>
        <source>SEND</source>
        <translation>ENVOYER</translation>
    </message>
    <message>
        <source>Coin Control Features</source>
        <translation>Choix des pièces</translation>
    </message>
    <message>
        <source>Open Coin Control...</source>
        <translation>Choisir les pièces…</translation>
    </message>
    <message>
        <source>Coins automatically selected</source>
        <translation>Pièces choisies automatiquement</translation>
    </message>
    <message>
        <source>Insufficient funds!</source>
        <translation>Fonds insuffisants !</translation>
    </message>
    <message>
        <source>Quantity:</source>
        <translation>Quantité :</translation>
    </message>
    <message>
        <source>Amount:</source>
        <translation>Montant :</translation>
    </message>
    <message>
        <source>Fee:</source>
        <translation>Frais :</translation>
    </message>
    <message>
        <source>After Fee:</source>
        <translation>Après frais :</translation>
    </message>
    <message>
        <source>Bytes:</source>
        <translation>Octets :</translation>
    </message>
    <message>
        <source>Priority:</source>
        <translation>Priorité :</translation>
    </message>
    <message>
        <source>medium</source>
        <translation>moyenne</translation>
    </message>
    <message>
        <source>Dust:</source>
        <translation>Poussière :</translation>
    </message>
    <message>
        <source>no</source>
        <translation>non</translation>
    </message>
    <message>
        <source>Change:</source>
        <translation>Monnaie :</translation>
    </message>
    <message>
        <source>If this is activated, but the change address is empty or invalid, change will be sent to a newly generated address.</source>
        <translation>Si cette case est cochée mais que l&apos;adresse est vide ou non valable, la monnaie va à une nouvelle adresse.</translation>
    </message>
    <message>
        <source>Custom change address</source>
        <translation>Adresse de monnaie choisie</translation>
    </message>
    <message>
        <source>Split UTXO</source>
        <translation>Diviser</translation>
    </message>
    <message>
        <source># of outputs</source>
        <translation>Nombre</translation>
    </message>
    <message>
        <source>UTXO Size:</source>
        <translation>Montant par partie :</translation>
    </message>
    <message>
        <source>QuickTX technology allows for near instant transactions - A flat fee of 0.01 VRX applies</source>
        <translation>Avec QuickTX, les paiements arrivent presque aussitôt. Frais fixes de 0.01 VRX.</translation>
    </message>
    <message>
        <source>QuickTX</source>
        <translation>QuickTX</translation>
    </message>
    <message>
        <source>Confirmation time:</source>
        <translation>Délai de confirmation :</translation>
    </message>
    <message>
        <source>normal</source>
        <translation>normal</translation>
    </message>
    <message>
        <source>fast</source>
        <translation>rapide</translation>
    </message>
    <message>
        <source>(Smart fee not initialized yet. This usually takes a few blocks...)</source>
        <translation>(Pas encore d&apos;estimation. Cela prend en général quelques blocs…)</translation>
    </message>
    <message>
        <source>Transaction Fee:</source>
        <translation>Frais :</translation>
    </message>
    <message>
        <source>Choose...</source>
        <translation>Choisir…</translation>
    </message>
    <message>
        <source>collapse fee-settings</source>
        <translation>replier les réglages des frais</translation>
    </message>
    <message>
        <source>Minimize</source>
        <translation>Réduire</translation>
    </message>
    <message>
        <source>Recommended</source>
        <translation>Conseillés</translation>
    </message>
    <message>
        <source>Custom:</source>
        <translation>Choisis :</translation>
    </message>
    <message>
        <source>If the custom fee is set to 1000 uVRXs and the transaction is only 250 bytes, then &quot;per kilobyte&quot; only pays 250 uVRXs in fee,&lt;br /&gt;while &quot;at least&quot; pays 1000 uVRXs. For transactions bigger than a kilobyte both pay by kilobyte.</source>
        <translation>Si les frais choisis sont de 1000 uVRX et que la transaction n&apos;a que 250 octets, « par kilo-octet » ne paie que 250 uVRX,&lt;br /&gt;mais « au moins » paie 1000 uVRX. Au-delà d&apos;un kilo-octet, les deux paient par kilo-octet.</translation>
    </message>
    <message>
        <source>per kilobyte</source>
        <translation>par kilo-octet</translation>
    </message>
    <message>
        <source>If the custom fee is set to 1000 uVRXs and the transaction is only 250 bytes, then &quot;per kilobyte&quot; only pays 250 uVRXs in fee,&lt;br /&gt;while &quot;total at least&quot; pays 1000 uVRXs. For transactions bigger than a kilobyte both pay by kilobyte.</source>
        <translation>Si les frais choisis sont de 1000 uVRX et que la transaction n&apos;a que 250 octets, « par kilo-octet » ne paie que 250 uVRX,&lt;br /&gt;mais « au moins » paie 1000 uVRX. Au-delà d&apos;un kilo-octet, les deux paient par kilo-octet.</translation>
    </message>
    <message>
        <source>total at least</source>
        <translation>au moins, au total</translation>
    </message>
    <message>
        <source>Paying only the minimum fee is just fine as long as there is less transaction volume than space in the blocks.&lt;br /&gt;But be aware that this can end up in a never confirming transaction once there is more demand for Varnex transactions than the network can process.</source>
        <translation>Les frais minimaux suffisent tant qu&apos;il y a plus de place dans les blocs que de transactions.&lt;br /&gt;Mais s&apos;il y a plus de transactions que le réseau ne peut en traiter, la vôtre ne sera peut-être jamais confirmée.</translation>
    </message>
    <message>
        <source>(read the tooltip)</source>
        <translation>(lisez l&apos;infobulle)</translation>
    </message>
    <message>
        <source>Send as zero-fee transaction if possible</source>
        <translation>Envoyer sans frais si possible</translation>
    </message>
    <message>
        <source>(confirmation may take longer)</source>
        <translation>(la confirmation peut être plus longue)</translation>
    </message>
    <message>
        <source>Confirm the send action</source>
        <translation>Confirmer l&apos;envoi</translation>
    </message>
    <message>
        <source>S&amp;end</source>
        <translation>&amp;Envoyer</translation>
    </message>
    <message>
        <source>Clear all fields of the form.</source>
        <translation>Vider tous les champs.</translation>
    </message>
    <message>
        <source>&amp;Clear All</source>
        <translation>&amp;Tout effacer</translation>
    </message>
    <message>
        <source>Send to multiple recipients at once</source>
        <translation>Envoyer à plusieurs destinataires à la fois</translation>
    </message>
    <message>
        <source>Add &amp;Recipient</source>
        <translation>A&amp;jouter un destinataire</translation>
    </message>
    <message>
        <source>Balance:</source>
        <translation>Solde :</translation>
    </message>
    <message>
        <source>Warning: Invalid VRX address</source>
        <translation>Attention : adresse VRX non valable</translation>
    </message>
    <message>
        <source>Warning: Unknown change address</source>
        <translation>Attention : adresse inconnue</translation>
    </message>
    <message>
        <source>(no label)</source>
        <translation>(aucune étiquette)</translation>
    </message>
    <message>
        <source>The split block tool does not work when sending to outside addresses. Try again.</source>
        <translation>Seul un envoi à l&apos;une de vos adresses peut être divisé. Veuillez réessayer.</translation>
    </message>
    <message>
        <source>The split block tool does not work with multiple addresses. Try again.</source>
        <translation>On ne peut pas diviser un envoi à plusieurs adresses. Veuillez réessayer.</translation>
    </message>
    <message>
        <source>The number of outputs must be a whole number, and at least 1.</source>
        <translation>Le nombre de parties doit être un nombre entier, au moins 1.</translation>
    </message>
    <message>
        <source>Each output would get only %1, which is too little to be sent. Please choose fewer outputs.</source>
        <translation>Chaque partie ne recevrait que %1, ce qui est trop peu pour être envoyé. Choisissez moins de parties.</translation>
    </message>
    <message>
        <source>using QuickTX</source>
        <translation>avec QuickTX</translation>
    </message>
    <message>
        <source>%1 to %2</source>
        <translation>%1 à %2</translation>
    </message>
    <message>
        <source>are added as transaction fee</source>
        <translation>s&apos;ajoutent comme frais</translation>
    </message>
    <message>
        <source>Total Amount = &lt;b&gt;%1&lt;/b&gt;&lt;br /&gt;= %2</source>
        <translation>Montant total = &lt;b&gt;%1&lt;/b&gt;&lt;br /&gt;= %2</translation>
    </message>
    <message>
        <source> split into %1 outputs using the UTXO splitter.</source>
        <translation> en %1 parties.</translation>
    </message>
    <message>
        <source>&lt;b&gt;(%1 of %2 entries displayed)&lt;/b&gt;</source>
        <translation>&lt;b&gt;(%1 destinataires affichés sur %2)&lt;/b&gt;</translation>
    </message>
    <message>
        <source>Are you sure you want to send?</source>
        <translation>Voulez-vous vraiment envoyer ?</translation>
    </message>
    <message>
        <source>Confirm send coins</source>
        <translation>Confirmer l&apos;envoi</translation>
    </message>
    <message>
        <source>Error: The wallet was unlocked only to staking coins. Unlock canceled.</source>
        <translation>Erreur : le portefeuille n&apos;est ouvert que pour le staking. Déverrouillage annulé.</translation>
    </message>
    <message>
        <source>The amount to pay must be larger than 0.</source>
        <translation>Le montant doit être supérieur à 0.</translation>
    </message>
    <message>
        <source>The recipient address is not valid, please recheck.</source>
        <translation>L&apos;adresse du destinataire n&apos;est pas valable, veuillez la vérifier.</translation>
    </message>
    <message>
        <source>The amount exceeds your balance.</source>
        <translation>Le montant dépasse votre solde.</translation>
    </message>
    <message>
        <source>The total exceeds your balance when the %1 transaction fee is included.</source>
        <translation>Avec les frais de %1, le total dépasse votre solde.</translation>
    </message>
    <message>
        <source>Duplicate address found, can only send to each address once per send operation.</source>
        <translation>Une adresse figure deux fois. Chacune ne peut être payée qu&apos;une fois par envoi.</translation>
    </message>
    <message>
        <source>Error: The wallet was unlocked only to staking coins.</source>
        <translation>Erreur : le portefeuille n&apos;est ouvert que pour le staking.</translation>
    </message>
    <message>
        <source>A fee %1 times higher than %2 per kB is considered an insanely high fee.</source>
        <translation>Des frais %1 fois supérieurs à %2 par ko sont considérés comme démesurés.</translation>
    </message>
    <message>
        <source>Transaction creation failed!</source>
        <translation>La transaction n&apos;a pas pu être créée !</translation>
    </message>
    <message>
        <source>Estimated to get 6 confirmations near instantly with &lt;b&gt;QuickTX&lt;/b&gt;!</source>
        <translation>6 confirmations presque aussitôt avec &lt;b&gt;QuickTX&lt;/b&gt; !</translation>
    </message>
    <message numerus="yes">
        <source>Estimated to begin confirmation within %n block(s).</source>
        <translation>
            <numerusform>Confirmation estimée dans un délai de %n bloc.</numerusform>
            <numerusform>Confirmation estimée dans un délai de %n blocs.</numerusform>
        </translation>
    </message>
    <message>
        <source>Pay only the minimum fee of %1</source>
        <translation>Ne payer que les frais minimaux de %1</translation>
    </message>
    <message>
        <source>The transaction was rejected!</source>
        <translation>La transaction a été refusée !</translation>
    </message>
</context>
<context>
    <name>SendCoinsEntry</name>
    <message>
        <source>This is a normal payment.</source>
        <translation>Ceci est un paiement ordinaire.</translation>
    </message>
    <message>
        <source>Pa&amp;y To:</source>
        <translation>&amp;Destinataire :</translation>
    </message>
    <message>
        <source>The VRX address to send the payment to</source>
        <translation>L&apos;adresse VRX à laquelle envoyer le paiement</translation>
    </message>
    <message>
        <source>Choose previously used address</source>
        <translation>Choisir une adresse déjà utilisée</translation>
    </message>
    <message>
        <source>Alt+A</source>
        <translation>Alt+C</translation>
    </message>
    <message>
        <source>Paste address from clipboard</source>
        <translation>Coller l&apos;adresse du presse-papiers</translation>
    </message>
    <message>
        <source>Remove this entry</source>
        <translation>Retirer cette entrée</translation>
    </message>
    <message>
        <source>&amp;Label:</source>
        <translation>&amp;Libellé :</translation>
    </message>
    <message>
        <source>Enter a label for this address to add it to the list of used addresses</source>
        <translation>Donnez un libellé à cette adresse pour l&apos;ajouter à la liste des adresses utilisées</translation>
    </message>
    <message>
        <source>Enter a label for this address to add it to your address book</source>
        <translation>Donnez un libellé à cette adresse pour l&apos;ajouter au carnet d&apos;adresses</translation>
    </message>
    <message>
        <source>A&amp;mount:</source>
        <translation>&amp;Montant :</translation>
    </message>
    <message>
        <source>Message:</source>
        <translation>Message :</translation>
    </message>
    <message>
        <source>A message that was attached to the varnex: URI which will be stored with the transaction for your reference. Note: This message will not be sent over the Varnex network.</source>
        <translation>Un message joint au lien varnex:, conservé avec la transaction pour mémoire. Il n&apos;est pas envoyé sur le réseau Varnex.</translation>
    </message>
    <message>
        <source>This is an unverified payment request.</source>
        <translation>Ceci est une demande de paiement non vérifiée.</translation>
    </message>
    <message>
        <source>Pay To:</source>
        <translation>Destinataire :</translation>
    </message>
    <message>
        <source>Memo:</source>
        <translation>Note :</translation>
    </message>
    <message>
        <source>This is a verified payment request.</source>
        <translation>Ceci est une demande de paiement vérifiée.</translation>
    </message>
</context>
<context>
    <name>ShutdownWindow</name>
    <message>
        <source>Varnex Core is shutting down...</source>
        <translation>Varnex Core s&apos;arrête…</translation>
    </message>
    <message>
        <source>Do not shut down the computer until this window disappears.</source>
        <translation>N&apos;éteignez pas l&apos;ordinateur avant la disparition de cette fenêtre.</translation>
    </message>
</context>
<context>
    <name>SignVerifyMessageDialog</name>
    <message>
        <source>Signatures - Sign / Verify a Message</source>
        <translation>Signatures – Signer et vérifier un message</translation>
    </message>
    <message>
        <source>&amp;Sign Message</source>
        <translation>&amp;Signer</translation>
    </message>
    <message>
        <source>You can sign messages with your addresses to prove you own them. Be careful not to sign anything vague, as phishing attacks may try to trick you into signing your identity over to them. Only sign fully-detailed statements you agree to.</source>
        <translation>Vous pouvez signer des messages avec vos adresses pour prouver qu&apos;elles sont à vous. Ne signez rien de vague : des escrocs pourraient ainsi se faire passer pour vous. Ne signez que des déclarations détaillées avec lesquelles vous êtes d&apos;accord.</translation>
    </message>
    <message>
        <source>The VRX address to sign the message with</source>
        <translation>L&apos;adresse VRX avec laquelle signer le message</translation>
    </message>
    <message>
        <source>Choose previously used address</source>
        <translation>Choisir une adresse déjà utilisée</translation>
    </message>
    <message>
        <source>Paste address from clipboard</source>
        <translation>Coller l&apos;adresse du presse-papiers</translation>
    </message>
    <message>
        <source>Enter the message you want to sign here</source>
        <translation>Saisissez ici le message à signer</translation>
    </message>
    <message>
        <source>Signature</source>
        <translation>Signature</translation>
    </message>
    <message>
        <source>Click &quot;Sign Message&quot; to generate signature</source>
        <translation>Cliquez sur « Signer le message » pour obtenir la signature</translation>
    </message>
    <message>
        <source>Copy the current signature to the system clipboard</source>
        <translation>Copier la signature dans le presse-papiers</translation>
    </message>
    <message>
        <source>Sign the message to prove you own this VRX address</source>
        <translation>Signer le message pour prouver que cette adresse VRX est à vous</translation>
    </message>
    <message>
        <source>Sign &amp;Message</source>
        <translation>Signer le &amp;message</translation>
    </message>
    <message>
        <source>Reset all sign message fields</source>
        <translation>Vider tous les champs de cette page</translation>
    </message>
    <message>
        <source>&amp;Clear All</source>
        <translation>&amp;Tout effacer</translation>
    </message>
    <message>
        <source>&amp;Verify Message</source>
        <translation>&amp;Vérifier</translation>
    </message>
    <message>
        <source>Enter the signing address, message (ensure you copy line breaks, spaces, tabs, etc. exactly) and signature below to verify the message. Be careful not to read more into the signature than what is in the signed message itself, to avoid being tricked by a man-in-the-middle attack.</source>
        <translation>Saisissez ci-dessous l&apos;adresse, le message (en copiant exactement les sauts de ligne, espaces, tabulations, etc.) et la signature pour vérifier le message. La signature ne prouve rien de plus que ce que dit le message lui-même : sinon, un intermédiaire pourrait vous tromper.</translation>
    </message>
    <message>
        <source>The VRX address the message was signed with</source>
        <translation>L&apos;adresse VRX avec laquelle le message a été signé</translation>
    </message>
    <message>
        <source>Verify the message to ensure it was signed with the specified VRX address</source>
        <translation>Vérifier que le message a été signé avec cette adresse VRX</translation>
    </message>
    <message>
        <source>Verify &amp;Message</source>
        <translation>Vérifier le &amp;message</translation>
    </message>
    <message>
        <source>Reset all verify message fields</source>
        <translation>Vider tous les champs de cette page</translation>
    </message>
    <message>
        <source>The entered address does not refer to a key.</source>
        <translation>Cette adresse n&apos;est pas celle d&apos;une clé.</translation>
    </message>
    <message>
        <source>The entered address is invalid.</source>
        <translation>L&apos;adresse n&apos;est pas valable.</translation>
    </message>
    <message>
        <source>Please check the address and try again.</source>
        <translation>Vérifiez l&apos;adresse et réessayez.</translation>
    </message>
    <message>
        <source>Wallet unlock was cancelled.</source>
        <translation>Le portefeuille n&apos;a pas été déverrouillé.</translation>
    </message>
    <message>
        <source>Private key for the entered address is not available.</source>
        <translation>La clé privée de cette adresse n&apos;est pas disponible.</translation>
    </message>
    <message>
        <source>Message signing failed.</source>
        <translation>La signature du message a échoué.</translation>
    </message>
    <message>
        <source>Message signed.</source>
        <translation>Le message est signé.</translation>
    </message>
    <message>
        <source>The signature could not be decoded.</source>
        <translation>La signature est illisible.</translation>
    </message>
    <message>
        <source>The signature did not match the message digest.</source>
        <translation>La signature ne correspond pas au message.</translation>
    </message>
    <message>
        <source>Message verified.</source>
        <translation>La signature est valable.</translation>
    </message>
    <message>
        <source>Message verification failed.</source>
        <translation>La signature n&apos;est pas valable.</translation>
    </message>
    <message>
        <source>Please check the signature and try again.</source>
        <translation>Vérifiez la signature et réessayez.</translation>
    </message>
</context>
<context>
    <name>SplashScreen</name>
    <message>
        <source>[testnet]</source>
        <translation>[testnet]</translation>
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
            <numerusform>%n connexion active au réseau Varnex</numerusform>
            <numerusform>%n connexions actives au réseau Varnex</numerusform>
        </translation>
    </message>
    <message>
        <source>Active</source>
        <translation>Actif</translation>
    </message>
    <message>
        <source>Not Active</source>
        <translation>Inactif</translation>
    </message>
    <message>
        <source>Staking is active
 MultiSend: %1</source>
        <translation>La mise en jeu est active
 MultiSend : %1</translation>
    </message>
    <message>
        <source>Staking is not active
 MultiSend: %1</source>
        <translation>La mise en jeu n&apos;est pas active
 MultiSend : %1</translation>
    </message>
    <message>
        <source>Wallet is &lt;b&gt;encrypted&lt;/b&gt; and currently &lt;b&gt;locked&lt;/b&gt;</source>
        <translation>Le portefeuille est &lt;b&gt;chiffré&lt;/b&gt; et actuellement &lt;b&gt;verrouillé&lt;/b&gt;</translation>
    </message>
    <message>
        <source>Wallet is &lt;b&gt;encrypted&lt;/b&gt; and currently &lt;b&gt;unlocked&lt;/b&gt;</source>
        <translation>Le portefeuille est &lt;b&gt;chiffré&lt;/b&gt; et actuellement &lt;b&gt;déverrouillé&lt;/b&gt;</translation>
    </message>
    <message>
        <source>Wallet is &lt;b&gt;encrypted&lt;/b&gt; and currently &lt;b&gt;unlocked&lt;/b&gt; for staking only</source>
        <translation>Le portefeuille est &lt;b&gt;chiffré&lt;/b&gt; et actuellement &lt;b&gt;déverrouillé&lt;/b&gt; pour la mise en jeu seulement</translation>
    </message>
</context>
<context>
    <name>SyncProgress</name>
    <message numerus="yes">
        <source>%n week(s)</source>
        <translation>
            <numerusform>%n semaine</numerusform>
            <numerusform>%n semaines</numerusform>
        </translation>
    </message>
    <message numerus="yes">
        <source>%n hour(s)</source>
        <translation>
            <numerusform>%n heure</numerusform>
            <numerusform>%n heures</numerusform>
        </translation>
    </message>
    <message numerus="yes">
        <source>%n day(s)</source>
        <translation>
            <numerusform>%n jour</numerusform>
            <numerusform>%n jours</numerusform>
        </translation>
    </message>
    <message>
        <source>%1 and %2</source>
        <translation>%1 et %2</translation>
    </message>
    <message numerus="yes">
        <source>%n year(s)</source>
        <translation>
            <numerusform>%n an</numerusform>
            <numerusform>%n ans</numerusform>
        </translation>
    </message>
    <message>
        <source>Synchronizing with network...</source>
        <translation>Synchronisation avec le réseau…</translation>
    </message>
    <message>
        <source>Importing blocks from disk...</source>
        <translation>Importation de blocs depuis le disque…</translation>
    </message>
    <message>
        <source>Reindexing blocks on disk...</source>
        <translation>Réindexation des blocs sur le disque…</translation>
    </message>
    <message>
        <source>No block source available...</source>
        <translation>Aucune source de blocs…</translation>
    </message>
    <message>
        <source>Synchronization pending...</source>
        <translation>Synchronisation en attente…</translation>
    </message>
    <message>
        <source>Synchronizing sporks...</source>
        <translation>Synchronisation des sporks…</translation>
    </message>
    <message>
        <source>Synchronizing masternodes...</source>
        <translation>Synchronisation des masternodes…</translation>
    </message>
    <message>
        <source>Synchronizing masternode winners...</source>
        <translation>Synchronisation des masternodes gagnants…</translation>
    </message>
    <message>
        <source>Synchronizing budgets...</source>
        <translation>Synchronisation des budgets…</translation>
    </message>
    <message>
        <source>Synchronizing community proposals...</source>
        <translation>Synchronisation des propositions…</translation>
    </message>
    <message>
        <source>Synchronization failed</source>
        <translation>La synchronisation a échoué</translation>
    </message>
    <message>
        <source>Synchronization finished</source>
        <translation>Synchronisation terminée</translation>
    </message>
    <message numerus="yes">
        <source>Processed %n blocks of transaction history.</source>
        <translation>
            <numerusform>%n bloc de l&apos;historique traité.</numerusform>
            <numerusform>%n blocs de l&apos;historique traités.</numerusform>
        </translation>
    </message>
    <message>
        <source>Synchronizing additional data: %p%</source>
        <translation>Synchronisation de données supplémentaires : %p%</translation>
    </message>
    <message>
        <source>Up to date</source>
        <translation>À jour</translation>
    </message>
    <message>
        <source>%1 behind. Scanning block %2</source>
        <translation>%1 de retard. Analyse du bloc %2</translation>
    </message>
    <message>
        <source>Catching up...</source>
        <translation>Rattrapage en cours…</translation>
    </message>
    <message>
        <source>Last received block was generated %1 ago.</source>
        <translation>Le dernier bloc reçu date de %1.</translation>
    </message>
    <message>
        <source>Transactions after this will not yet be visible.</source>
        <translation>Les transactions plus récentes ne sont pas encore visibles.</translation>
    </message>
</context>
<context>
    <name>TrafficGraphWidget</name>
    <message>
        <source>KB/s</source>
        <translation>Ko/s</translation>
    </message>
</context>
<context>
    <name>TransactionDesc</name>
    <message>
        <source>%1/offline</source>
        <translation>%1/hors ligne</translation>
    </message>
    <message>
        <source>%1 confirmations</source>
        <translation>%1 confirmations</translation>
    </message>
    <message>
        <source>%1/unconfirmed</source>
        <translation>%1/non confirmée</translation>
    </message>
    <message>
        <source>%1/offline (verified via QuickTX)</source>
        <translation>%1/hors ligne (vérifiée par QuickTX)</translation>
    </message>
    <message>
        <source>%1 confirmations (verified via QuickTX)</source>
        <translation>%1 confirmations (vérifiée par QuickTX)</translation>
    </message>
    <message>
        <source>%1/confirmed (verified via QuickTX)</source>
        <translation>%1/confirmée (vérifiée par QuickTX)</translation>
    </message>
    <message>
        <source>%1/offline (QuickTX verification failed)</source>
        <translation>%1/hors ligne (échec de la vérification QuickTX)</translation>
    </message>
    <message>
        <source>%1/confirmed (QuickTX verification failed)</source>
        <translation>%1/confirmée (échec de la vérification QuickTX)</translation>
    </message>
    <message>
        <source>%1/offline (QuickTX verification in progress - %2 of %3 signatures)</source>
        <translation>%1/hors ligne (vérification QuickTX en cours : %2 signatures sur %3)</translation>
    </message>
    <message>
        <source>%1 confirmations (QuickTX verification in progress - %2 of %3 signatures)</source>
        <translation>%1 confirmations (vérification QuickTX en cours : %2 signatures sur %3)</translation>
    </message>
    <message>
        <source>%1/confirmed (QuickTX verification in progress - %2 of %3 signatures )</source>
        <translation>%1/confirmée (vérification QuickTX en cours : %2 signatures sur %3)</translation>
    </message>
    <message>
        <source>Date</source>
        <translation>Date</translation>
    </message>
    <message>
        <source>Net amount</source>
        <translation>Montant net</translation>
    </message>
    <message>
        <source>Transaction ID</source>
        <translation>Identifiant de transaction</translation>
    </message>
    <message>
        <source>Output index</source>
        <translation>Numéro de la sortie</translation>
    </message>
    <message>
        <source>Generated coins must mature %1 blocks before they can be spent. When you generated this block, it was broadcast to the network to be added to the block chain. If it fails to get into the chain, its state will change to &quot;not accepted&quot; and it won&apos;t be spendable. This may occasionally happen if another node generates a block within a few seconds of yours.</source>
        <translation>Les pièces générées doivent mûrir %1 blocs avant de pouvoir être dépensées. Quand vous avez généré ce bloc, il a été diffusé sur le réseau pour être ajouté à la chaîne. S&apos;il n&apos;y entre pas, son état deviendra « non acceptée » et les pièces ne pourront pas être dépensées. Cela arrive parfois quand un autre nœud génère un bloc à quelques secondes du vôtre.</translation>
    </message>
    <message numerus="yes">
        <source>Open for %n more block(s)</source>
        <translation>
            <numerusform>Ouverte pour encore %n bloc</numerusform>
            <numerusform>Ouverte pour encore %n blocs</numerusform>
        </translation>
    </message>
    <message>
        <source>Open until %1</source>
        <translation>Ouverte jusqu&apos;au %1</translation>
    </message>
    <message>
        <source>conflicted</source>
        <translation>en conflit</translation>
    </message>
    <message>
        <source>, has not been successfully broadcast yet</source>
        <translation>, pas encore diffusée</translation>
    </message>
    <message numerus="yes">
        <source>, broadcast through %n node(s)</source>
        <translation>
            <numerusform>, diffusée par %n nœud</numerusform>
            <numerusform>, diffusée par %n nœuds</numerusform>
        </translation>
    </message>
    <message>
        <source>Status</source>
        <translation>État</translation>
    </message>
    <message>
        <source>Source</source>
        <translation>Source</translation>
    </message>
    <message>
        <source>Generated</source>
        <translation>Générée</translation>
    </message>
    <message>
        <source>From</source>
        <translation>De</translation>
    </message>
    <message>
        <source>own address</source>
        <translation>votre adresse</translation>
    </message>
    <message>
        <source>watch-only</source>
        <translation>juste observée</translation>
    </message>
    <message>
        <source>label</source>
        <translation>étiquette</translation>
    </message>
    <message>
        <source>unknown</source>
        <translation>inconnu</translation>
    </message>
    <message>
        <source>To</source>
        <translation>À</translation>
    </message>
    <message>
        <source>Credit</source>
        <translation>Crédit</translation>
    </message>
    <message>
        <source>Total debit</source>
        <translation>Débit total</translation>
    </message>
    <message>
        <source>Total credit</source>
        <translation>Crédit total</translation>
    </message>
    <message>
        <source>Transaction fee</source>
        <translation>Frais de transaction</translation>
    </message>
    <message>
        <source>not accepted</source>
        <translation>non acceptée</translation>
    </message>
    <message numerus="yes">
        <source>matures in %n more block(s)</source>
        <translation>
            <numerusform>mûre dans encore %n bloc</numerusform>
            <numerusform>mûre dans encore %n blocs</numerusform>
        </translation>
    </message>
    <message>
        <source>Debit</source>
        <translation>Débit</translation>
    </message>
    <message>
        <source>Message</source>
        <translation>Message</translation>
    </message>
    <message>
        <source>Comment</source>
        <translation>Commentaire</translation>
    </message>
    <message>
        <source>Merchant</source>
        <translation>Marchand</translation>
    </message>
    <message>
        <source>Debug information</source>
        <translation>Informations de débogage</translation>
    </message>
    <message>
        <source>Transaction</source>
        <translation>Transaction</translation>
    </message>
    <message>
        <source>Inputs</source>
        <translation>Entrées</translation>
    </message>
    <message>
        <source>true</source>
        <translation>oui</translation>
    </message>
    <message>
        <source>false</source>
        <translation>non</translation>
    </message>
    <message>
        <source>Amount</source>
        <translation>Montant</translation>
    </message>
</context>
<context>
    <name>TransactionDescDialog</name>
    <message>
        <source>Transaction details</source>
        <translation>Détails de la transaction</translation>
    </message>
    <message>
        <source>This pane shows a detailed description of the transaction</source>
        <translation>Ce volet affiche une description détaillée de la transaction</translation>
    </message>
</context>
<context>
    <name>TransactionTableModel</name>
    <message>
        <source>Mined</source>
        <translation>Miné</translation>
    </message>
    <message>
        <source>Minted</source>
        <translation>Frappé</translation>
    </message>
    <message>
        <source>Sent to</source>
        <translation>Envoyé à</translation>
    </message>
    <message>
        <source>Received with</source>
        <translation>Reçu avec</translation>
    </message>
    <message>
        <source>Masternode Reward</source>
        <translation>Récompense de masternode</translation>
    </message>
    <message>
        <source>Received from</source>
        <translation>Reçu de</translation>
    </message>
    <message>
        <source>Payment to yourself</source>
        <translation>Paiement à vous-même</translation>
    </message>
    <message>
        <source>Date</source>
        <translation>Date</translation>
    </message>
    <message>
        <source>Type</source>
        <translation>Type</translation>
    </message>
    <message>
        <source>Address</source>
        <translation>Adresse</translation>
    </message>
    <message>
        <source>Transaction status. Hover over this field to show number of confirmations.</source>
        <translation>État de la transaction. Passez la souris dessus pour voir le nombre de confirmations.</translation>
    </message>
    <message>
        <source>Whether or not a watch-only address is involved in this transaction.</source>
        <translation>Si une adresse seulement surveillée participe à la transaction.</translation>
    </message>
    <message>
        <source>Date and time that the transaction was received.</source>
        <translation>Date et heure de réception de la transaction.</translation>
    </message>
    <message>
        <source>Type of transaction.</source>
        <translation>Type de la transaction.</translation>
    </message>
    <message>
        <source>Destination address of transaction.</source>
        <translation>Adresse de destination de la transaction.</translation>
    </message>
    <message>
        <source>Amount removed from or added to balance.</source>
        <translation>Montant retiré du solde ou ajouté à celui-ci.</translation>
    </message>
    <message numerus="yes">
        <source>Open for %n more block(s)</source>
        <translation>
            <numerusform>Ouverte pour encore %n bloc</numerusform>
            <numerusform>Ouverte pour encore %n blocs</numerusform>
        </translation>
    </message>
    <message>
        <source>Open until %1</source>
        <translation>Ouverte jusqu&apos;à %1</translation>
    </message>
    <message>
        <source>Offline</source>
        <translation>Hors ligne</translation>
    </message>
    <message>
        <source>Unconfirmed</source>
        <translation>Non confirmée</translation>
    </message>
    <message>
        <source>Confirming (%1 of %2 recommended confirmations)</source>
        <translation>En cours de confirmation (%1 sur %2 confirmations recommandées)</translation>
    </message>
    <message>
        <source>Confirmed (%1 confirmations)</source>
        <translation>Confirmée (%1 confirmations)</translation>
    </message>
    <message>
        <source>Conflicted</source>
        <translation>En conflit</translation>
    </message>
    <message>
        <source>Immature (%1 confirmations, will be available after %2)</source>
        <translation>Immature (%1 confirmations, disponible après %2)</translation>
    </message>
    <message>
        <source>This block was not received by any other nodes and will probably not be accepted!</source>
        <translation>Aucun autre nœud n&apos;a reçu ce bloc. Il ne sera probablement pas accepté !</translation>
    </message>
    <message>
        <source>Orphan Block - Generated but not accepted. This does not impact your holdings.</source>
        <translation>Bloc orphelin : généré mais non accepté. Votre solde n&apos;en est pas affecté.</translation>
    </message>
    <message>
        <source>(n/a)</source>
        <translation>(n/d)</translation>
    </message>
    <message>
        <source>watch-only</source>
        <translation>surveillée seulement</translation>
    </message>
</context>
<context>
    <name>TransactionView</name>
    <message>
        <source>Confirmed</source>
        <translation>Confirmée</translation>
    </message>
    <message>
        <source>Date</source>
        <translation>Date</translation>
    </message>
    <message>
        <source>Type</source>
        <translation>Type</translation>
    </message>
    <message>
        <source>Label</source>
        <translation>Étiquette</translation>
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
        <translation>Juste observée</translation>
    </message>
    <message>
        <source>All</source>
        <translation>Toutes</translation>
    </message>
    <message>
        <source>Today</source>
        <translation>Aujourd&apos;hui</translation>
    </message>
    <message>
        <source>This week</source>
        <translation>Cette semaine</translation>
    </message>
    <message>
        <source>This month</source>
        <translation>Ce mois-ci</translation>
    </message>
    <message>
        <source>Last month</source>
        <translation>Le mois dernier</translation>
    </message>
    <message>
        <source>This year</source>
        <translation>Cette année</translation>
    </message>
    <message>
        <source>Range...</source>
        <translation>Période…</translation>
    </message>
    <message>
        <source>Most Common</source>
        <translation>Les plus courantes</translation>
    </message>
    <message>
        <source>Received with</source>
        <translation>Reçue avec</translation>
    </message>
    <message>
        <source>Sent to</source>
        <translation>Envoyée à</translation>
    </message>
    <message>
        <source>To yourself</source>
        <translation>À vous-même</translation>
    </message>
    <message>
        <source>Mined</source>
        <translation>Minée</translation>
    </message>
    <message>
        <source>Minted</source>
        <translation>Par staking</translation>
    </message>
    <message>
        <source>Masternode Reward</source>
        <translation>Récompense de masternode</translation>
    </message>
    <message>
        <source>Other</source>
        <translation>Autres</translation>
    </message>
    <message>
        <source>Enter address or label to search</source>
        <translation>Chercher une adresse ou étiquette</translation>
    </message>
    <message>
        <source>Min amount</source>
        <translation>Montant min.</translation>
    </message>
    <message>
        <source>Range:</source>
        <translation>Période :</translation>
    </message>
    <message>
        <source>to</source>
        <translation>au</translation>
    </message>
    <message>
        <source>Copy address</source>
        <translation>Copier l&apos;adresse</translation>
    </message>
    <message>
        <source>Copy label</source>
        <translation>Copier l&apos;étiquette</translation>
    </message>
    <message>
        <source>Copy amount</source>
        <translation>Copier le montant</translation>
    </message>
    <message>
        <source>Copy transaction ID</source>
        <translation>Copier l&apos;identifiant de transaction</translation>
    </message>
    <message>
        <source>Edit label</source>
        <translation>Modifier l&apos;étiquette</translation>
    </message>
    <message>
        <source>Show transaction details</source>
        <translation>Afficher les détails de la transaction</translation>
    </message>
    <message>
        <source>Export Transaction History</source>
        <translation>Exporter l&apos;historique des transactions</translation>
    </message>
    <message>
        <source>Comma separated file (*.csv)</source>
        <translation>Fichier séparé par des virgules (*.csv)</translation>
    </message>
    <message>
        <source>Exporting Successful</source>
        <translation>Exportation réussie</translation>
    </message>
    <message>
        <source>The transaction history was successfully saved to %1.</source>
        <translation>L&apos;historique des transactions a été enregistré dans %1.</translation>
    </message>
    <message>
        <source>Exporting Failed</source>
        <translation>Échec de l&apos;exportation</translation>
    </message>
    <message>
        <source>There was an error trying to save the transaction history to %1.</source>
        <translation>L&apos;historique des transactions n&apos;a pas pu être enregistré dans %1.</translation>
    </message>
</context>
<context>
    <name>TransactionsPage</name>
    <message>
        <source>HISTORY</source>
        <translation>HISTORIQUE</translation>
    </message>
    <message>
        <source>&amp;Export</source>
        <translation>E&amp;xporter</translation>
    </message>
    <message>
        <source>Export the data in the current tab to a file</source>
        <translation>Exporter les données de cet onglet vers un fichier</translation>
    </message>
    <message>
        <source>Selected amount:</source>
        <translation>Montant sélectionné :</translation>
    </message>
</context>
<context>
    <name>UnitDisplayStatusBarControl</name>
    <message>
        <source>Unit to show amounts in. Click to select another unit.</source>
        <translation>Unité des montants. Cliquez pour en choisir une autre.</translation>
    </message>
</context>
<context>
    <name>WalletFrame</name>
    <message>
        <source>No wallet has been loaded.</source>
        <translation>Aucun portefeuille n&apos;a été chargé.</translation>
    </message>
</context>
<context>
    <name>WalletModel</name>
    <message>
        <source>Wallet</source>
        <translation>Portefeuille</translation>
    </message>
    <message>
        <source>QuickTX doesn&apos;t support sending values that high yet. Transactions are currently limited to %1 VRX.</source>
        <translation>QuickTX ne permet pas encore d&apos;envoyer un montant aussi élevé. Les transactions sont actuellement limitées à %1 VRX.</translation>
    </message>
    <message>
        <source>The change could not be stored in the wallet: the disk may be full.</source>
        <translation>Le changement n&apos;a pas pu être enregistré dans le portefeuille : le disque est peut-être plein.</translation>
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
        <translation>Date : %1
Montant : %2
Type : %3
Adresse : %4
</translation>
    </message>
    <message>
        <source>Incoming transaction</source>
        <translation>Transaction entrante</translation>
    </message>
    <message>
        <source>Sent MultiSend transaction</source>
        <translation>Transaction MultiSend envoyée</translation>
    </message>
    <message>
        <source>Sent transaction</source>
        <translation>Transaction envoyée</translation>
    </message>
    <message>
        <source>Backup Wallet</source>
        <translation>Sauvegarder le portefeuille</translation>
    </message>
    <message>
        <source>Wallet Data (*.dat)</source>
        <translation>Données du portefeuille (*.dat)</translation>
    </message>
    <message>
        <source>Backup Successful</source>
        <translation>Sauvegarde réussie</translation>
    </message>
    <message>
        <source>The wallet data was successfully saved to %1.</source>
        <translation>Les données du portefeuille ont été enregistrées dans %1.</translation>
    </message>
    <message>
        <source>Backup Failed</source>
        <translation>Échec de la sauvegarde</translation>
    </message>
    <message>
        <source>There was an error trying to save the wallet data to %1.</source>
        <translation>Les données du portefeuille n&apos;ont pas pu être enregistrées dans %1.</translation>
    </message>
</context>
<context>
    <name>varnex-core</name>
    <message>
        <source>Importing...</source>
        <translation>Importation…</translation>
    </message>
    <message>
        <source>Verifying blocks...</source>
        <translation>Vérification des blocs…</translation>
    </message>
    <message>
        <source>Invalid %s: %s</source>
        <translation>Non valide : %s : %s</translation>
    </message>
    <message>
        <source>Invalid private key.</source>
        <translation>Clé privée non valide.</translation>
    </message>
    <message>
        <source>Could not parse masternode.conf</source>
        <translation>Impossible de lire masternode.conf</translation>
    </message>
    <message>
        <source>Line: %d</source>
        <translation>Ligne : %d</translation>
    </message>
    <message>
        <source>Loading addresses...</source>
        <translation>Chargement des adresses…</translation>
    </message>
    <message>
        <source>Warning: Please check that your computer&apos;s date and time are correct! If your clock is wrong Varnex Core will not work properly.</source>
        <translation>Attention : vérifiez la date et l&apos;heure de votre ordinateur ! Si l&apos;horloge est fausse, Varnex Core ne fonctionnera pas correctement.</translation>
    </message>
    <message>
        <source>Warning</source>
        <translation>Avertissement</translation>
    </message>
    <message>
        <source>Unable to bind to %s on this computer. Varnex Core is probably already running.</source>
        <translation>Impossible d&apos;utiliser %s sur cet ordinateur. Varnex Core fonctionne probablement déjà.</translation>
    </message>
    <message>
        <source>Unable to bind to %s on this computer (bind returned error %s)</source>
        <translation>Impossible d&apos;utiliser %s sur cet ordinateur (erreur : %s)</translation>
    </message>
    <message>
        <source>Error: Listening for incoming connections failed (listen returned error %s)</source>
        <translation>Erreur : impossible d&apos;attendre des connexions entrantes (%s)</translation>
    </message>
    <message>
        <source>%s, a part of the block chain, cannot be opened: %s</source>
        <translation>%s, une partie de la chaîne de blocs, ne peut pas être ouvert : %s</translation>
    </message>
    <message>
        <source>Loading block index...</source>
        <translation>Chargement de l&apos;index des blocs…</translation>
    </message>
    <message>
        <source>Error loading block database</source>
        <translation>Erreur lors du chargement de la base de données des blocs</translation>
    </message>
    <message>
        <source>Incorrect or no genesis block found. Wrong datadir for network?</source>
        <translation>Le premier bloc manque ou n&apos;est pas le bon. Le dossier de données est-il celui d&apos;un autre réseau ?</translation>
    </message>
    <message>
        <source>Error initializing block database</source>
        <translation>Erreur lors de l&apos;initialisation de la base de données des blocs</translation>
    </message>
    <message>
        <source>You need to rebuild the database using -reindex to change -txindex</source>
        <translation>Pour changer -txindex, il faut reconstruire la base de données avec -reindex</translation>
    </message>
    <message>
        <source>Corrupted block database detected</source>
        <translation>La base de données des blocs est endommagée</translation>
    </message>
    <message>
        <source>Error opening block database</source>
        <translation>Erreur lors de l&apos;ouverture de la base de données des blocs</translation>
    </message>
    <message>
        <source>Do you want to rebuild the block database now?</source>
        <translation>Voulez-vous reconstruire la base de données des blocs maintenant ?</translation>
    </message>
    <message>
        <source>Start once with -reindex to rebuild it.</source>
        <translation>Démarrez une fois avec -reindex pour la reconstruire.</translation>
    </message>
    <message>
        <source>Preparing for resync...</source>
        <translation>Préparation de la resynchronisation…</translation>
    </message>
    <message>
        <source>ZeroMQ notifications are not sent. The reason stands in debug.log.</source>
        <translation>Les notifications ZeroMQ ne sont pas envoyées. La raison se trouve dans debug.log.</translation>
    </message>
    <message>
        <source>Error</source>
        <translation>Erreur</translation>
    </message>
    <message>
        <source>Information</source>
        <translation>Information</translation>
    </message>
    <message>
        <source>Unable to sign spork message, wrong key?</source>
        <translation>Impossible de signer un message spork. Mauvaise clé ?</translation>
    </message>
    <message>
        <source>Loading sporks...</source>
        <translation>Chargement des sporks…</translation>
    </message>
    <message>
        <source>Loading masternode cache...</source>
        <translation>Chargement des masternodes…</translation>
    </message>
    <message>
        <source>You must specify a masternodeprivkey in the configuration. Please see documentation for help.</source>
        <translation>La configuration doit contenir masternodeprivkey. Consultez la documentation.</translation>
    </message>
    <message>
        <source>Invalid masternodeprivkey. Please see documenation.</source>
        <translation>masternodeprivkey n&apos;est pas valide. Consultez la documentation.</translation>
    </message>
    <message>
        <source>Unknown network specified in -onlynet: &apos;%s&apos;</source>
        <translation>Réseau inconnu dans -onlynet : « %s »</translation>
    </message>
    <message>
        <source>Invalid netmask specified in -whitelist: &apos;%s&apos;</source>
        <translation>Masque de réseau non valide dans -whitelist : « %s »</translation>
    </message>
    <message>
        <source>Lookup(): Invalid -proxy address or hostname: &apos;%s&apos;</source>
        <translation>L&apos;adresse dans -proxy est introuvable : « %s »</translation>
    </message>
    <message>
        <source>isValid(): Invalid -proxy address or hostname: &apos;%s&apos;</source>
        <translation>Adresse non valide dans -proxy : « %s »</translation>
    </message>
    <message>
        <source>Invalid -onion address or hostname: &apos;%s&apos;</source>
        <translation>Adresse non valide dans -onion : « %s »</translation>
    </message>
    <message>
        <source>Cannot resolve -bind address: &apos;%s&apos;</source>
        <translation>L&apos;adresse dans -bind est introuvable : « %s »</translation>
    </message>
    <message>
        <source>Cannot resolve -whitebind address: &apos;%s&apos;</source>
        <translation>L&apos;adresse dans -whitebind est introuvable : « %s »</translation>
    </message>
    <message>
        <source>Need to specify a port with -whitebind: &apos;%s&apos;</source>
        <translation>-whitebind demande un port : « %s »</translation>
    </message>
    <message>
        <source>Failed to listen on any port. Use -listen=0 if you want this.</source>
        <translation>Aucun port ne peut être ouvert. Utilisez -listen=0 si c&apos;est voulu.</translation>
    </message>
    <message>
        <source>Cannot resolve -externalip address: &apos;%s&apos;</source>
        <translation>L&apos;adresse dans -externalip est introuvable : « %s »</translation>
    </message>
    <message>
        <source>Connecting only to the %u addresses that -connect names.</source>
        <translation>Connexion aux seules %u adresses que -connect indique.</translation>
    </message>
    <message>
        <source>Connecting only to the %u addresses that -connect names, and listening to nobody.</source>
        <translation>Connexion aux seules %u adresses que -connect indique, sans connexions entrantes.</translation>
    </message>
    <message>
        <source>Done loading</source>
        <translation>Chargement terminé</translation>
    </message>
    <message>
        <source>Invalid amount for -minrelaytxfee=&lt;amount&gt;: &apos;%s&apos;</source>
        <translation>Montant non valide pour -minrelaytxfee=&lt;montant&gt; : « %s »</translation>
    </message>
    <message>
        <source>Warning: Unsupported argument -debugnet ignored, use -debug=net.</source>
        <translation>Attention : -debugnet n&apos;existe plus et est ignoré. Utilisez -debug=net.</translation>
    </message>
    <message>
        <source>Error: Unsupported argument -socks found. Setting SOCKS version isn&apos;t possible anymore, only SOCKS5 proxies are supported.</source>
        <translation>Erreur : -socks n&apos;existe plus. La version de SOCKS ne se choisit plus, seuls les proxys SOCKS5 sont pris en charge.</translation>
    </message>
    <message>
        <source>Error: Unsupported argument -tor found, use -onion.</source>
        <translation>Erreur : -tor n&apos;existe plus. Utilisez -onion.</translation>
    </message>
    <message>
        <source>Error: Unsupported argument -checklevel found.</source>
        <translation>Erreur : -checklevel n&apos;existe plus.</translation>
    </message>
    <message>
        <source>Warning: Unsupported argument -benchmark ignored, use -debug=bench.</source>
        <translation>Attention : -benchmark n&apos;existe plus et est ignoré. Utilisez -debug=bench.</translation>
    </message>
    <message>
        <source>Not enough file descriptors available.</source>
        <translation>Pas assez de fichiers peuvent être ouverts.</translation>
    </message>
    <message>
        <source>%s takes a number: &apos;%s&apos; counts as %d.</source>
        <translation>%s demande un nombre : « %s » compte comme %d.</translation>
    </message>
    <message>
        <source>Waiting for another program to let go of the data directory...</source>
        <translation>Un autre programme utilise encore le dossier de données. Veuillez patienter…</translation>
    </message>
    <message>
        <source>Initialization sanity check failed. Varnex Core is shutting down.</source>
        <translation>Les vérifications du démarrage ont échoué. Varnex Core s&apos;arrête.</translation>
    </message>
    <message>
        <source>Cannot write to data directory %s: %s</source>
        <translation>Impossible d&apos;écrire dans le dossier de données %s : %s</translation>
    </message>
    <message>
        <source>Cannot obtain a lock on data directory %s. Varnex Core is probably already running.</source>
        <translation>Le dossier de données %s est utilisé. Varnex Core fonctionne probablement déjà.</translation>
    </message>
    <message>
        <source>Stop it first, or name another directory with -datadir.</source>
        <translation>Arrêtez-le d&apos;abord, ou indiquez un autre dossier avec -datadir.</translation>
    </message>
    <message>
        <source>A fatal error occurred. Varnex can no longer continue safely and will quit.</source>
        <translation>Une erreur fatale est survenue. Varnex ne peut pas continuer sans risque et va s&apos;arrêter.</translation>
    </message>
    <message>
        <source>Zapping all transactions from wallet...</source>
        <translation>Suppression de toutes les transactions du portefeuille…</translation>
    </message>
    <message>
        <source>Error loading wallet.dat: Wallet corrupted</source>
        <translation>Erreur lors du chargement de wallet.dat : le portefeuille est endommagé</translation>
    </message>
    <message>
        <source>Warning: the notes on your transactions could not be kept.</source>
        <translation>Attention : les notes de vos transactions n&apos;ont pas pu être conservées.</translation>
    </message>
    <message>
        <source>Loading wallet...</source>
        <translation>Chargement du portefeuille…</translation>
    </message>
    <message>
        <source>Warning: %u keys are missing in wallet.dat, and the coins that were paid to them. Transactions or address book entries might be missing, too.</source>
        <translation>Attention : %u clés manquent dans wallet.dat, ainsi que les pièces qui leur ont été payées. Des transactions ou des entrées du carnet d&apos;adresses peuvent aussi manquer.</translation>
    </message>
    <message>
        <source>Warning: error reading wallet.dat! All keys read correctly, but transaction data or address book entries might be missing or incorrect.</source>
        <translation>Attention : erreur de lecture de wallet.dat ! Toutes les clés ont été lues, mais des transactions ou des entrées du carnet d&apos;adresses peuvent manquer ou être fausses.</translation>
    </message>
    <message>
        <source>Error loading wallet.dat: Wallet corrupted.</source>
        <translation>Erreur lors du chargement de wallet.dat : le portefeuille est endommagé.</translation>
    </message>
    <message>
        <source>Error loading wallet.dat: Wallet requires newer version of Varnex Core</source>
        <translation>Erreur lors du chargement de wallet.dat : le portefeuille demande une version plus récente de Varnex Core</translation>
    </message>
    <message>
        <source>Wallet needed to be rewritten: restart Varnex Core to complete</source>
        <translation>Le portefeuille a dû être réécrit : redémarrez Varnex Core pour terminer</translation>
    </message>
    <message>
        <source>Error loading wallet.dat</source>
        <translation>Erreur lors du chargement de wallet.dat</translation>
    </message>
    <message>
        <source>Cannot downgrade wallet</source>
        <translation>Impossible de ramener le portefeuille à une version plus ancienne</translation>
    </message>
    <message>
        <source>Cannot write default address</source>
        <translation>Impossible d&apos;enregistrer l&apos;adresse par défaut</translation>
    </message>
    <message>
        <source>Rescanning...</source>
        <translation>Nouvelle analyse des blocs…</translation>
    </message>
    <message>
        <source>Warning: the wallet could not read all blocks. Transactions might be missing.</source>
        <translation>Attention : le portefeuille n&apos;a pas pu lire tous les blocs. Des transactions peuvent manquer.</translation>
    </message>
    <message>
        <source>Wallet %s resides outside data directory %s</source>
        <translation>Le portefeuille %s n&apos;est pas dans le dossier de données %s</translation>
    </message>
    <message>
        <source>Invalid amount for -mintxfee=&lt;amount&gt;: &apos;%s&apos;</source>
        <translation>Montant non valide pour -mintxfee=&lt;montant&gt; : « %s »</translation>
    </message>
    <message>
        <source>Invalid amount for -paytxfee=&lt;amount&gt;: &apos;%s&apos;</source>
        <translation>Montant non valide pour -paytxfee=&lt;montant&gt; : « %s »</translation>
    </message>
    <message>
        <source>Warning: -paytxfee is set very high! This is the transaction fee you will pay if you send a transaction.</source>
        <translation>Attention : -paytxfee est très élevé ! Ce sont les frais que vous paierez pour chaque envoi.</translation>
    </message>
    <message>
        <source>Invalid amount for -paytxfee=&lt;amount&gt;: &apos;%s&apos; (must be at least %s)</source>
        <translation>Montant non valide pour -paytxfee=&lt;montant&gt; : « %s » (au moins %s)</translation>
    </message>
    <message>
        <source>Invalid amount for -maxtxfee=&lt;amount&gt;: &apos;%s&apos;</source>
        <translation>Montant non valide pour -maxtxfee=&lt;montant&gt; : « %s »</translation>
    </message>
    <message>
        <source>Warning: -maxtxfee is set very high! Fees this large could be paid on a single transaction.</source>
        <translation>Attention : -maxtxfee est très élevé ! Un seul envoi pourrait coûter autant.</translation>
    </message>
    <message>
        <source>Invalid amount for -maxtxfee=&lt;amount&gt;: &apos;%s&apos; (must be at least the minrelay fee of %s to prevent stuck transactions)</source>
        <translation>Montant non valide pour -maxtxfee=&lt;montant&gt; : « %s » (au moins %s, sinon personne ne relaie les transactions)</translation>
    </message>
    <message>
        <source>Invalid amount for -reservebalance=&lt;amount&gt;</source>
        <translation>Montant non valide pour -reservebalance=&lt;montant&gt;</translation>
    </message>
    <message>
        <source>Error: A fatal internal error occured, see debug.log for details</source>
        <translation>Erreur : une erreur interne fatale est survenue, voir debug.log</translation>
    </message>
    <message>
        <source>Could not parse -rpcbind value %s as network address</source>
        <translation>-rpcbind=%s n&apos;est pas une adresse réseau</translation>
    </message>
    <message>
        <source>An error occurred while setting up the RPC address %s port %u for listening: %s</source>
        <translation>Impossible d&apos;attendre des connexions à l&apos;adresse RPC %s, port %u : %s</translation>
    </message>
    <message>
        <source>Choose another port with -rpcport.</source>
        <translation>Choisissez un autre port avec -rpcport.</translation>
    </message>
    <message>
        <source>Warning: This version is obsolete, upgrade required!</source>
        <translation>Attention : cette version est dépassée, une mise à jour est nécessaire !</translation>
    </message>
    <message>
        <source>Error reading from database, shutting down.</source>
        <translation>Erreur de lecture de la base de données. Arrêt en cours.</translation>
    </message>
    <message>
        <source>Warning: The network does not appear to fully agree! Some miners appear to be experiencing issues.</source>
        <translation>Attention : le réseau ne semble pas entièrement d&apos;accord ! Certains mineurs semblent avoir des problèmes.</translation>
    </message>
    <message>
        <source>Warning: We do not appear to fully agree with our peers! You may need to upgrade, or other nodes may need to upgrade.</source>
        <translation>Attention : ce nœud ne semble pas d&apos;accord avec les autres ! Vous devez peut-être faire une mise à jour, ou les autres nœuds.</translation>
    </message>
    <message>
        <source>A database is damaged. Start once with -reindex to rebuild it.</source>
        <translation>Une base de données est endommagée. Démarrez une fois avec -reindex pour la reconstruire.</translation>
    </message>
    <message>
        <source>Error: Disk space is low! Make room in %s</source>
        <translation>Erreur : l&apos;espace disque est insuffisant ! Faites de la place dans %s</translation>
    </message>
    <message>
        <source>Insufficient funds.</source>
        <translation>Fonds insuffisants.</translation>
    </message>
    <message>
        <source>Unable to locate enough funds for this transaction that are not equal 25000 VRX.</source>
        <translation>Pas assez de fonds pour cette transaction en dehors des pièces de 25000 VRX.</translation>
    </message>
    <message>
        <source>QuickTX requires inputs with at least 6 confirmations, you might need to wait a few minutes and try again.</source>
        <translation>QuickTX demande des pièces ayant au moins 6 confirmations. Réessayez dans quelques minutes.</translation>
    </message>
    <message>
        <source>Other coins are held by payments that are in no block yet. If these never will be, start once with -zapwallettxes=1.</source>
        <translation>D&apos;autres pièces sont retenues par des paiements qui ne sont encore dans aucun bloc. S&apos;ils n&apos;y seront jamais, démarrez une fois avec -zapwallettxes=1.</translation>
    </message>
    <message>
        <source>Transaction amounts must be positive</source>
        <translation>Les montants doivent être positifs</translation>
    </message>
    <message>
        <source>Transaction too large</source>
        <translation>Transaction trop volumineuse</translation>
    </message>
    <message>
        <source>Transaction amount too small</source>
        <translation>Montant trop petit</translation>
    </message>
    <message>
        <source>Keypool ran out, please call keypoolrefill first</source>
        <translation>La réserve de clés est vide. Appelez d&apos;abord keypoolrefill</translation>
    </message>
    <message>
        <source>Signing transaction failed</source>
        <translation>La signature de la transaction a échoué</translation>
    </message>
    <message>
        <source>Transaction too large for fee policy</source>
        <translation>Transaction trop volumineuse pour les frais permis</translation>
    </message>
    <message>
        <source>The payment has been sent before</source>
        <translation>Ce paiement a déjà été envoyé</translation>
    </message>
    <message>
        <source>One of the coins is being staked at this moment: please try again</source>
        <translation>Une des pièces est mise en jeu en ce moment. Réessayez</translation>
    </message>
    <message>
        <source>The payment cannot be written to the wallet: the disk may be full</source>
        <translation>Le paiement ne peut pas être enregistré dans le portefeuille : le disque est peut-être plein</translation>
    </message>
    <message>
        <source>Some of the coins in your wallet may be spent already, such as if you used a copy of wallet.dat and coins were spent in the copy but not marked as spent here</source>
        <translation>Certaines pièces de votre portefeuille sont peut-être déjà dépensées, par exemple avec une copie de wallet.dat, ce que ce portefeuille ignore</translation>
    </message>
    <message>
        <source>The payment is sent, but the disk may have failed to store it. Look after the disk before you start again.</source>
        <translation>Le paiement est envoyé, mais le disque ne l&apos;a peut-être pas enregistré. Vérifiez le disque avant de redémarrer.</translation>
    </message>
    <message>
        <source>Loading wallet... (%3.2f %%)</source>
        <translation>Chargement du portefeuille… (%3.2f %%)</translation>
    </message>
    <message>
        <source>The newest backup is %s.</source>
        <translation>La sauvegarde la plus récente est %s.</translation>
    </message>
    <message>
        <source>The newest backup of the wallet that was lost is %s.</source>
        <translation>La sauvegarde la plus récente du portefeuille perdu est %s.</translation>
    </message>
    <message>
        <source>The keys of these addresses are damaged in the wallet&apos;s file. What was paid to them can only be spent with a backup of the wallet. Use them no more:</source>
        <translation>Les clés de ces adresses sont endommagées dans le fichier du portefeuille. Ce qui leur a été payé ne peut être dépensé qu&apos;avec une sauvegarde du portefeuille. Ne les utilisez plus :</translation>
    </message>
    <message>
        <source>The wallet is encrypted, but its old file could not be replaced: it may still hold keys in the clear.</source>
        <translation>Le portefeuille est chiffré, mais son ancien fichier n&apos;a pas pu être remplacé : il peut encore contenir des clés en clair.</translation>
    </message>
    <message>
        <source>Older copies of the wallet, also those in the folder &quot;backups&quot;, still hold its keys in the clear. Delete them once you have a new backup.</source>
        <translation>Les copies plus anciennes du portefeuille, aussi celles du dossier « backups », contiennent encore ses clés en clair. Supprimez-les dès que vous avez une nouvelle sauvegarde.</translation>
    </message>
    <message>
        <source>The wallet %s is a link to %s, which is missing. Perhaps its disk is not mounted.</source>
        <translation>Le portefeuille %s est un lien vers %s, qui manque. Son disque n&apos;est peut-être pas monté.</translation>
    </message>
    <message>
        <source>The wallet %s cannot be opened: %s</source>
        <translation>Le portefeuille %s ne peut pas être ouvert : %s</translation>
    </message>
    <message>
        <source>The wallet %s is in use by another program.</source>
        <translation>Le portefeuille %s est utilisé par un autre programme.</translation>
    </message>
    <message>
        <source>Verifying wallet...</source>
        <translation>Vérification du portefeuille…</translation>
    </message>
    <message>
        <source>Error initializing wallet database environment %s!</source>
        <translation>Erreur lors de l&apos;initialisation de la base de données du portefeuille %s !</translation>
    </message>
    <message>
        <source>Warning: %s is missing, so a new wallet begins. It has none of your old coins.</source>
        <translation>Attention : %s manque, un nouveau portefeuille est donc créé. Il ne contient aucune de vos anciennes pièces.</translation>
    </message>
    <message>
        <source>wallet.dat corrupt, salvage failed.</source>
        <translation>wallet.dat est endommagé et n&apos;a pas pu être récupéré.</translation>
    </message>
    <message>
        <source>Warning: wallet.dat corrupt, data salvaged! Original wallet.dat saved as %s; if your balance or transactions are incorrect you should restore from a backup.</source>
        <translation>Attention : wallet.dat était endommagé, les données ont été récupérées ! L&apos;ancien fichier s&apos;appelle maintenant %s. Si votre solde ou vos transactions sont faux, restaurez une sauvegarde.</translation>
    </message>
    <message>
        <source>Loading budget cache...</source>
        <translation>Chargement des budgets…</translation>
    </message>
    <message>
        <source>Loading community cache...</source>
        <translation>Chargement des votes…</translation>
    </message>
    <message>
        <source>Loading masternode payment cache...</source>
        <translation>Chargement des paiements aux masternodes…</translation>
    </message>
</context>
</TS>
