<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es" sourcelanguage="en">
<context>
    <name>AddressTableModel</name>
    <message>
        <source>(no label)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Label</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Address</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>ClientModel</name>
    <message>
        <source>Total: %1 (IPv4: %2 / IPv6: %3 / Tor: %4 / Unknown: %5)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Network Alert</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>HelpMessageDialog</name>
    <message>
        <source>Varnex Core</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>version</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>(%1-bit)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>About Varnex Core</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Command-line options</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Usage:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>command-line options</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>Intro</name>
    <message>
        <source>Welcome</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Welcome to Varnex Core.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>As this is the first time the program is launched, you can choose where Varnex Core will store its data.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Varnex Core will download and store a copy of the Varnex block chain. At least %1GB of data will be stored in this directory, and it will grow over time. The wallet will also be stored in this directory.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Use the default data directory</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Use a custom data directory:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Choose data directory</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Error: Specified data directory &quot;%1&quot; cannot be created.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Varnex Core</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>A new data directory will be created.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Directory already exists. Add %1 if you intend to create a new directory here.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>name</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Path already exists, and is not a directory.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Cannot create data directory here.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Error</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>%1 GB of free space available</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>(of %1 GB needed)</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>OptionsDialog</name>
    <message>
        <source>Options</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>&amp;Main</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Automatically start Varnex after logging in to the system.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>&amp;Start Varnex on system login</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Size of da&amp;tabase cache</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>MB</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Number of script &amp;verification threads</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>(0 = auto, &lt;0 = leave that many cores free)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>W&amp;allet</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Stake split &amp;threshold:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Expert</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Whether to show coin control features or not.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Enable coin contro&amp;l features</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Show additional tab listing all your masternodes in first sub-tab&lt;br/&gt;and all masternodes on the network in second sub-tab.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Show Masternodes Ta&amp;b</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>If you disable the spending of unconfirmed change, the change from a transaction&lt;br/&gt;cannot be used until that transaction has at least one confirmation.&lt;br/&gt;This also affects how your balance is computed.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>&amp;Spend unconfirmed change</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>&amp;Network</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Automatically open the Varnex client port on the router. This only works when your router supports UPnP and it is enabled.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Map port using &amp;UPnP</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Accept connections from outside</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Allow incomin&amp;g connections</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Connect to the Varnex network through a SOCKS5 proxy.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Connect through SOCKS5 pro&amp;xy (default proxy):</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Proxy &amp;IP:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>IP address of the proxy (e.g. IPv4: 127.0.0.1 / IPv6: ::1)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>&amp;Port:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Port of the proxy (e.g. 9050)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Incoming connections do not go through the proxy. Others may see your IP address.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>&amp;Window</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Show only a tray icon after minimizing the window.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Minimize to the &amp;tray instead of the taskbar</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Minimize instead of exit the application when the window is closed. When this option is enabled, the application will be closed only after selecting Quit in the menu.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>M&amp;inimize on close</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>&amp;Display</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>User Interface &amp;language:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The user interface language can be set here. This setting will take effect after restarting Varnex.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>&amp;Unit to show amounts in:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Choose the default subdivision unit to show in the interface and when sending coins.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Decimal digi&amp;ts</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Hide empty balances</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>&amp;Hide empty balances</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Third party URLs (e.g. a block explorer) that appear in the transactions tab as context menu items. %s in the URL is replaced by transaction hash. Multiple URLs are separated by vertical bar |.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Third &amp;party transaction URLs</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Active command-line options that override above options:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Reset all client options to default.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>&amp;Reset Options</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>&amp;OK</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>&amp;Cancel</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>default</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>none</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Client restart required to activate changes.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The supplied proxy address is invalid.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The supplied proxy port is invalid.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The supplied proxy settings are invalid.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>This change would require a client restart.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Client will be shutdown, do you want to proceed?</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Confirm options reset</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>PeerTableModel</name>
    <message>
        <source>Address/Hostname</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Version</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Ping Time</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>QObject</name>
    <message>
        <source>Enter a VRX address (e.g. %1)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>%1 d</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>%1 h</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>%1 m</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>%1 s</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>NETWORK</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>BLOOM</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>UNKNOWN</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>None</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>N/A</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>%1 ms</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Amount</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Please wait...</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>RecentRequestsTableModel</name>
    <message>
        <source>(no label)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>(no message)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>(no amount)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Date</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Label</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Address</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Message</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>SplashScreen</name>
    <message>
        <source>[testnet]</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>[regtest]</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>TransactionTableModel</name>
    <message>
        <source>Mined</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Minted</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Sent to</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Received with</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Masternode Reward</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Received from</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Payment to yourself</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Date</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Type</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Address</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Transaction status. Hover over this field to show number of confirmations.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Whether or not a watch-only address is involved in this transaction.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Date and time that the transaction was received.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Type of transaction.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Destination address of transaction.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Amount removed from or added to balance.</source>
        <translation type="unfinished"></translation>
    </message>
    <message numerus="yes">
        <source>Open for %n more block(s)</source>
        <translation type="unfinished">
            <numerusform></numerusform>
            <numerusform></numerusform>
        </translation>
    </message>
    <message>
        <source>Open until %1</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Offline</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Unconfirmed</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Confirming (%1 of %2 recommended confirmations)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Confirmed (%1 confirmations)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Conflicted</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Immature (%1 confirmations, will be available after %2)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>This block was not received by any other nodes and will probably not be accepted!</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Orphan Block - Generated but not accepted. This does not impact your holdings.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>(n/a)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>watch-only</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WalletModel</name>
    <message>
        <source>Wallet</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Send Coins</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>QuickTX doesn&apos;t support sending values that high yet. Transactions are currently limited to %1 VRX.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The change could not be stored in the wallet: the disk may be full.</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>varnex-core</name>
    <message>
        <source>Importing...</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Verifying blocks...</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Invalid %s: %s</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Invalid private key.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Could not parse masternode.conf</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Line: %d</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Loading addresses...</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Warning: Please check that your computer&apos;s date and time are correct! If your clock is wrong Varnex Core will not work properly.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Warning</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Unable to bind to %s on this computer. Varnex Core is probably already running.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Unable to bind to %s on this computer (bind returned error %s)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Error: Listening for incoming connections failed (listen returned error %s)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The block file %s cannot be opened: %s</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Loading block index...</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Error loading block database</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Incorrect or no genesis block found. Wrong datadir for network?</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Error initializing block database</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>You need to rebuild the database using -reindex to change -txindex</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Corrupted block database detected</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Error opening block database</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Do you want to rebuild the block database now?</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Start once with -reindex to rebuild it.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Preparing for resync...</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>ZeroMQ notifications are not sent. The reason stands in debug.log.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Error</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Information</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Unable to sign spork message, wrong key?</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Loading sporks...</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Loading masternode cache...</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>You must specify a masternodeprivkey in the configuration. Please see documentation for help.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Invalid masternodeprivkey. Please see documenation.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Unknown network specified in -onlynet: &apos;%s&apos;</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Invalid netmask specified in -whitelist: &apos;%s&apos;</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Lookup(): Invalid -proxy address or hostname: &apos;%s&apos;</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>isValid(): Invalid -proxy address or hostname: &apos;%s&apos;</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Invalid -onion address or hostname: &apos;%s&apos;</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Cannot resolve -bind address: &apos;%s&apos;</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Cannot resolve -whitebind address: &apos;%s&apos;</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Need to specify a port with -whitebind: &apos;%s&apos;</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Failed to listen on any port. Use -listen=0 if you want this.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Cannot resolve -externalip address: &apos;%s&apos;</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Connecting only to the %u addresses that -connect names.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Connecting only to the %u addresses that -connect names, and listening to nobody.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Done loading</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Invalid amount for -minrelaytxfee=&lt;amount&gt;: &apos;%s&apos;</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Warning: Unsupported argument -debugnet ignored, use -debug=net.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Error: Unsupported argument -socks found. Setting SOCKS version isn&apos;t possible anymore, only SOCKS5 proxies are supported.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Error: Unsupported argument -tor found, use -onion.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Error: Unsupported argument -checklevel found.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Warning: Unsupported argument -benchmark ignored, use -debug=bench.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Not enough file descriptors available.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>%s takes a number: &apos;%s&apos; counts as %d.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Waiting for another program to let go of the data directory...</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Initialization sanity check failed. Varnex Core is shutting down.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Cannot write to data directory %s: %s</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Cannot obtain a lock on data directory %s. Varnex Core is probably already running.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Stop it first, or name another directory with -datadir.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>A fatal error occurred. Varnex can no longer continue safely and will quit.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Zapping all transactions from wallet...</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Error loading wallet.dat: Wallet corrupted</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Warning: the notes on your transactions could not be kept.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Loading wallet...</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Warning: %u keys are missing in wallet.dat, and the coins that were paid to them. Transactions or address book entries might be missing, too.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Warning: error reading wallet.dat! All keys read correctly, but transaction data or address book entries might be missing or incorrect.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Error loading wallet.dat: Wallet corrupted.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Error loading wallet.dat: Wallet requires newer version of Varnex Core</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Wallet needed to be rewritten: restart Varnex Core to complete</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Error loading wallet.dat</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Cannot downgrade wallet</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Cannot write default address</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Rescanning...</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Warning: the wallet could not read all blocks. Transactions might be missing.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Wallet %s resides outside data directory %s</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Invalid amount for -mintxfee=&lt;amount&gt;: &apos;%s&apos;</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Invalid amount for -paytxfee=&lt;amount&gt;: &apos;%s&apos;</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Warning: -paytxfee is set very high! This is the transaction fee you will pay if you send a transaction.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Invalid amount for -paytxfee=&lt;amount&gt;: &apos;%s&apos; (must be at least %s)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Invalid amount for -maxtxfee=&lt;amount&gt;: &apos;%s&apos;</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Warning: -maxtxfee is set very high! Fees this large could be paid on a single transaction.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Invalid amount for -maxtxfee=&lt;amount&gt;: &apos;%s&apos; (must be at least the minrelay fee of %s to prevent stuck transactions)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Invalid amount for -reservebalance=&lt;amount&gt;</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Varnex Core Daemon</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>version</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Usage:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Start Varnex Core Daemon</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Error: A fatal internal error occured, see debug.log for details</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Could not parse -rpcbind value %s as network address</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>An error occurred while setting up the RPC address %s port %u for listening: %s</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Choose another port with -rpcport.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Warning: This version is obsolete, upgrade required!</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Error reading from database, shutting down.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Warning: The network does not appear to fully agree! Some miners appear to be experiencing issues.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Warning: We do not appear to fully agree with our peers! You may need to upgrade, or other nodes may need to upgrade.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>A database is damaged. Start once with -reindex to rebuild it.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Error: Disk space is low! Make room in %s</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Insufficient funds.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Unable to locate enough funds for this transaction that are not equal 25000 VRX.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>QuickTX requires inputs with at least 6 confirmations, you might need to wait a few minutes and try again.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Other coins are held by payments that are in no block yet. If these never will be, start once with -zapwallettxes=1.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Transaction amounts must be positive</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Transaction too large</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Transaction amount too small</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Keypool ran out, please call keypoolrefill first</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Signing transaction failed</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Transaction too large for fee policy</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The payment has been sent before</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>One of the coins is being staked at this moment: please try again</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The payment cannot be written to the wallet: the disk may be full</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Some of the coins in your wallet may be spent already, such as if you used a copy of wallet.dat and coins were spent in the copy but not marked as spent here</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The payment is sent, but the disk may have failed to store it. Look after the disk before you start again.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Loading wallet... (%3.2f %%)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The newest backup is %s.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The newest backup of the wallet that was lost is %s.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The keys of these addresses are damaged in the wallet&apos;s file. What was paid to them can only be spent with a backup of the wallet. Use them no more:</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The wallet is encrypted, but its old file could not be replaced: it may still hold keys in the clear.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Older copies of the wallet, also those in the folder &quot;backups&quot;, still hold its keys in the clear. Delete them once you have a new backup.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The wallet %s is a link to %s, which is missing. Perhaps its disk is not mounted.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The wallet %s cannot be opened: %s</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The wallet %s is in use by another program.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Verifying wallet...</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Error initializing wallet database environment %s!</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Warning: %s is missing, so a new wallet begins. It has none of your old coins.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>wallet.dat corrupt, salvage failed.</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Warning: wallet.dat corrupt, data salvaged! Original wallet.dat saved as %s; if your balance or transactions are incorrect you should restore from a backup.</source>
        <translation type="unfinished"></translation>
    </message>
</context>
</TS>
