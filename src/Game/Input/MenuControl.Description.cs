namespace Vantrel.Core;

public sealed partial class MenuControl
{
    /// <summary>The maps with their actions and bindings. Settings do not refer to them, unlike those of <see cref="GameControl"/>.</summary>
    private const string Description = """
        set MenuControl
        scheme Keyboard: <Keyboard>, <Mouse>
        scheme GamePad: <Gamepad>
        scheme TouchScreen: <Touchscreen>

        map Menu 211ca6cd-c13c-4ca7-b495-4e796b7dc850
        Exit 68fc316f-38ea-4228-9c20-e5fd8e2be0e1 Button
            : */{Back}
        GamePadMenu a3655bca-4620-4ad4-886b-abdc7ee10eb8 Button Button
            : <Gamepad>/start
        Tab 34f1d130-b4fb-41b0-bf64-98541583dc1d Button Button
            : <Keyboard>/tab
        LeftAlt 3f0907e1-de9b-4ab8-a828-75caf1275278 Button Button
            : <Keyboard>/leftAlt
        LeftShift 3772dd59-798d-40bc-a1cb-39f34dfe3945 Button
            Keyboard: <Keyboard>/leftShift
        LeftCtrl bed9db17-e9cb-479c-b527-123e0e67c098 Button
            Keyboard: <Keyboard>/ctrl
        RightMouseButton 4d70fb58-545e-4865-95f6-4d2a336caeac Button Button
            : <Mouse>/rightButton

        map UI 723ca4a5-90c5-40e4-b7c3-2b4a4a3a5577
        Navigate df3d9270-d9d3-4d10-b628-9a1643e49461 PassThrough Vector2
            Gamepad: vector "Gamepad" (up <Gamepad>/leftStick/up, up <Gamepad>/rightStick/up, down <Gamepad>/leftStick/down, down <Gamepad>/rightStick/down, left <Gamepad>/leftStick/left, left <Gamepad>/rightStick/left, right <Gamepad>/leftStick/right, right <Gamepad>/rightStick/right)
            Gamepad: <Gamepad>/dpad
            TouchScreen: vector "Joystick" (up <Joystick>/stick/up, down <Joystick>/stick/down, left <Joystick>/stick/left, right <Joystick>/stick/right)
            Keyboard&Mouse: vector "Keyboard" (up <Keyboard>/upArrow, down <Keyboard>/downArrow, left <Keyboard>/leftArrow, right <Keyboard>/rightArrow)
        Submit a4f6721f-6d58-417f-a320-1873f1ec8390 Button Button
            Keyboard&Mouse;Gamepad;Touch;TouchScreen;XR: */{Submit}
        Cancel 36c04fb4-9673-449f-bccd-0ebe1e454972 Button Button
            Keyboard&Mouse;Gamepad;Touch;TouchScreen;XR: */{Cancel}
        Point 250d2a90-7b81-47e0-99f3-fdfce3f4cf6f PassThrough Vector2 check
            Keyboard&Mouse: <Mouse>/position
            Keyboard&Mouse: <Pen>/position
            Touch: <Touchscreen>/touch*/position
            : <VirtualMouse>/position
        Click fa73be2f-e9e6-41bf-a9dc-45826d59cb5a PassThrough Button check
            Keyboard&Mouse: <Mouse>/leftButton
            Keyboard&Mouse: <Pen>/tip
            Touch: <Touchscreen>/touch*/press
            XR: <XRController>/trigger
            : <VirtualMouse>/leftButton
        ScrollWheel 71e0b5a9-5cad-4fa6-bb55-ca5f3ee12282 PassThrough Vector2
            Keyboard&Mouse: <Mouse>/scroll
        MiddleClick 01adbe2d-15d6-4b09-90af-cb6b7ab1e38d PassThrough Button
            Keyboard&Mouse: <Mouse>/middleButton
        RightClick b386153a-b6b2-4236-b973-0db5472cc3b0 PassThrough Button
            Keyboard&Mouse: <Mouse>/rightButton
        TrackedDevicePosition e13fe013-cd06-48da-a5b6-362f68e18ea1 PassThrough Vector3
            XR: <XRController>/devicePosition
        TrackedDeviceOrientation 574d9c22-9733-479d-9226-967febc6a7ee PassThrough Quaternion
            XR: <XRController>/deviceRotation

        map FreeCamera d1ed5777-a1b0-4e09-80d3-0640b467aab9
        ForwardBackward 8a61bc41-76c9-4a67-bdcb-3cb9bbe53cb9 Button
            Keyboard: axis "1D Axis" (negative <Keyboard>/s, positive <Keyboard>/w)
        RightLeft a6e9d125-1eab-4bfd-b525-a5f0557ba873 Button Button
            : axis "1D Axis" (negative <Keyboard>/a, positive <Keyboard>/d)
        UpDown f1ef942a-7a76-4280-90e0-3c6a5013503d Button Button
            : axis "1D Axis" (negative <Keyboard>/q, positive <Keyboard>/e)

        map Workshop d6e0ee45-8988-4a38-becd-63a48c0fe862
        None 8b62af68-8e7c-4b50-b792-13c337f4001d Button
            Keyboard: <Keyboard>/4
        Move 8dc684f2-4c35-412a-aa8a-3c9fa860232e Button Button
            Keyboard: <Keyboard>/1
        Rotate c9482d1b-a659-4b74-bb9e-17d82a0e4d70 Button Button
            Keyboard: <Keyboard>/2
        Scale 0362fcd8-4d55-4d49-a8d8-0054eb27790d Button Button
            Keyboard: <Keyboard>/3
        ReDo 36462254-26b9-4407-b794-f065825d2c7b Button Button
            Keyboard: <Keyboard>/'y'
        Undo 0f688234-8689-4695-8220-c9b12e7effd6 Button Button
            Keyboard: <Keyboard>/'z'
        Copy 0b906a14-a0c3-4efe-b665-8018c2747efd Button Button
            : <Keyboard>/'c'
        Cut dfdf4273-98e3-4266-a278-558a686f1225 Button Button
            : <Keyboard>/'x'
        Paste 6d5a6cf8-7cf2-4f8b-9ae7-ca0cae3903d2 Button Button
            : <Keyboard>/'v'
        Focus 6a0913c3-831e-4fce-9667-ef5166fac8f7 Button Button
            : <Keyboard>/f
        Duplicate 3d1f0a6e-52b7-4c1c-9a0e-8f7be6a1c20d Button Button
            : <Keyboard>/'d'
        Delete b7c9e1f4-0d3a-4b58-8e26-51d4a97f3c8b Button Button
            : <Keyboard>/delete
            : <Keyboard>/backspace

        map DeathCamera b4b0507b-40ce-4632-9a4b-5764c611bad0
        Skip a6acff8c-4d20-4944-9ba6-82750efa946e Button
            Keyboard: <Keyboard>/space
            GamePad: <Gamepad>/buttonSouth

        map GlobalChat 168472a4-dfdb-4e8b-97f6-20eb6f0693e6
        SendMessage 717913e9-e834-4ff8-8430-ca014d2aee4b Button
            : <Keyboard>/enter
        ShowGlobalChat d7f45c41-dfce-4d84-b554-388bd46ec0ea Button
            : <Keyboard>/slash
        """;
}
