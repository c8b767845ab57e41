namespace Vantrel.Core;

/// <summary>
/// Menu actions: back and menu keys, keys for screens, and the editors' shortcuts.
/// Always enabled, also in battle. Players cannot change their bindings.
/// </summary>
public sealed partial class MenuControl : InputActionSet
{
    public MenuControl() : base(Description)
    {
        Menu = new MenuActions(Map("Menu"));
        UI = new UIActions(Map("UI"));
        FreeCamera = new FreeCameraActions(Map("FreeCamera"));
        Workshop = new WorkshopActions(Map("Workshop"));
        Workshop.Get().TakesPress = static _ => !EditorDialog.IsEditorCovered;
        DeathCamera = new DeathCameraActions(Map("DeathCamera"));
        GlobalChat = new GlobalChatActions(Map("GlobalChat"));
    }

    public MenuActions Menu { get; }
    public UIActions UI { get; }
    public FreeCameraActions FreeCamera { get; }
    public WorkshopActions Workshop { get; }
    public DeathCameraActions DeathCamera { get; }
    public GlobalChatActions GlobalChat { get; }
    public InputControlScheme TouchScreenScheme => Scheme("TouchScreen");

    /// <summary>Back and menu keys, and keys that are held, such as Shift.</summary>
    public sealed class MenuActions(InputActionMap map) : InputActionGroup<IMenuActions>(map)
    {
        public InputAction Exit { get; } = map["Exit"];
        public InputAction GamePadMenu { get; } = map["GamePadMenu"];
        public InputAction Tab { get; } = map["Tab"];
        public InputAction LeftAlt { get; } = map["LeftAlt"];
        public InputAction LeftShift { get; } = map["LeftShift"];
        public InputAction LeftCtrl { get; } = map["LeftCtrl"];
        public InputAction RightMouseButton { get; } = map["RightMouseButton"];
    }

    /// <summary>Actions for the pointer, and for moving the focus between the elements of a screen.</summary>
    public sealed class UIActions(InputActionMap map) : InputActionGroup<IUIActions>(map)
    {
        public InputAction Navigate { get; } = map["Navigate"];
        public InputAction Submit { get; } = map["Submit"];
        public InputAction Cancel { get; } = map["Cancel"];
        public InputAction Point { get; } = map["Point"];
        public InputAction Click { get; } = map["Click"];
        public InputAction ScrollWheel { get; } = map["ScrollWheel"];
        public InputAction MiddleClick { get; } = map["MiddleClick"];
        public InputAction RightClick { get; } = map["RightClick"];
        public InputAction TrackedDevicePosition { get; } = map["TrackedDevicePosition"];
        public InputAction TrackedDeviceOrientation { get; } = map["TrackedDeviceOrientation"];
    }

    /// <summary>Free camera flight, for scripts.</summary>
    public sealed class FreeCameraActions(InputActionMap map) : InputActionGroup<IFreeCameraActions>(map)
    {
        public InputAction ForwardBackward { get; } = map["ForwardBackward"];
        public InputAction RightLeft { get; } = map["RightLeft"];
        public InputAction UpDown { get; } = map["UpDown"];
    }

    /// <summary>The editors' tools. They ignore presses while a dialog covers the editor, since their effect would be invisible.</summary>
    public sealed class WorkshopActions(InputActionMap map) : InputActionGroup<IWorkshopActions>(map)
    {
        public InputAction None { get; } = map["None"];
        public InputAction Move { get; } = map["Move"];
        public InputAction Rotate { get; } = map["Rotate"];
        public InputAction Scale { get; } = map["Scale"];
        public InputAction ReDo { get; } = map["ReDo"];
        public InputAction Undo { get; } = map["Undo"];
        public InputAction Copy { get; } = map["Copy"];
        public InputAction Cut { get; } = map["Cut"];
        public InputAction Paste { get; } = map["Paste"];
        public InputAction Focus { get; } = map["Focus"];
        public InputAction Duplicate { get; } = map["Duplicate"];
        public InputAction Delete { get; } = map["Delete"];
    }

    /// <summary>Actions while a camera shows the player's own destruction, or the flight to his vehicle.</summary>
    public sealed class DeathCameraActions(InputActionMap map) : InputActionGroup<IDeathCameraActions>(map)
    {
        public InputAction Skip { get; } = map["Skip"];
    }

    /// <summary>Actions for the chat with all players.</summary>
    public sealed class GlobalChatActions(InputActionMap map) : InputActionGroup<IGlobalChatActions>(map)
    {
        public InputAction SendMessage { get; } = map["SendMessage"];
        public InputAction ShowGlobalChat { get; } = map["ShowGlobalChat"];
    }
}
