<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en" sourcelanguage="en">
<context>
    <name>TransactionTableModel</name>
    <message numerus="yes">
        <source>Open for %n more block(s)</source>
        <translation>
            <numerusform>Open for %n more block</numerusform>
            <numerusform>Open for %n more blocks</numerusform>
        </translation>
    </message>
</context>
</TS>
