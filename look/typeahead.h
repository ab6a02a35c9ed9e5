#pragma once

class Dialog;

// QDialog::exec() for a dialog that opens in the middle of typing. A window gets the keyboard some time after
// it was shown or uncovered, and keys that are typed meanwhile would be lost. Here they arrive, in their
// order, where they would have had the user waited.
int execWithTypeAhead(Dialog &dialog);

// The same for a message, which the user may not expect: what he typed before it was there is no
// answer to it. What he types behind the key that closes it arrives in the window below.
int execUnannounced(Dialog &dialog);
