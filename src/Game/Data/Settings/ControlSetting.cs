/*
 * Keeps the player's input choices as public fields, whose initializers are the defaults.
 * ApplyControl pushes only InputDeviceType and overrideKeyList to the input actions, so changing
 * either has no effect there until it runs again. ValueRangeAttribute.Clamp finds the limited
 * numbers by reflection over public fields, so a sensitivity must stay a public field to be
 * clamped.
 */
namespace Vantrel.Core;

public enum FreeCameraType { Local = 0, World = 1 }

/// <summary>Whether a zoom button acts when it is pressed or when it is released.</summary>
public enum EPressOption { press_down = 0, press_up = 1 }

public enum SuspensionControlType { Auto = 0, Manual = 1 }

public enum MobileControllerType { JoyStick = 0, Key = 1, SteerWheel = 2 }

public enum MobileCarControllerType { SteerWheelTurn270 = 0, SteerWheelTurn90 = 1, KeyTurn = 2 }

/// <summary>
/// Only ForceKeyboardMouse makes ApplyControl name devices. The other three values all assign null
/// there, so they do not differ in that method.
/// </summary>
public enum InputDeviceType { AutoDetect = 0, ForceKeyboardMouse = 1, ForceGamePad = 2, ForceTouchScreen = 3 }

/// <summary>How the player steers and aims: sensitivities, keys chosen otherwise, and where movable buttons lie.</summary>
[LuaApi(IsCopied = true)]
public sealed partial class ControlSetting
{
    /// <summary>Bounds of all sensitivities.</summary>
    internal const float MinSensitivity = 0.1f, MaxSensitivity = 3;

    public EToggleOption buttonAffectCamera = EToggleOption.opened;
    public EToggleOption multiTouchSupport = EToggleOption.opened;
    public FreeCameraType freeCameraType = FreeCameraType.World;
    /// <summary>
    /// Clamp turns a stored 5 into 3 and a stored 0 into 0.1. The attribute itself checks nothing,
    /// so an assignment in code can leave the range until Clamp runs.
    /// </summary>
    [ValueRange(MinSensitivity, MaxSensitivity)] public float NormalSensitivity = 1;
    [ValueRange(MinSensitivity, MaxSensitivity)] public float ZoomSensitivity = 1;
    [ValueRange(MinSensitivity, MaxSensitivity)] public float GroundLockSensitivity = 1;
    [ValueRange(MinSensitivity, MaxSensitivity)] public float FlightLockSensitivity = 1;
    /// <summary>
    /// Without an initializer this starts at the member numbered 0, press_down. Renumbering an enum
    /// here would therefore change defaults as well as the meaning of stored numbers.
    /// </summary>
    public EPressOption zoomPressType;
    public SuspensionControlType suspensionControlType;
    public MobileControllerType ControlType;
    public MobileControllerType CarControlType = MobileControllerType.SteerWheel;
    public MobileCarControllerType MobileCarControlType;
    public EToggleOption dynamicCameraFOV = EToggleOption.opened;
    [ValueRange(MinSensitivity, MaxSensitivity)] public float FighterNormalSensitivity = 1;
    [ValueRange(MinSensitivity, MaxSensitivity)] public float FighterZoomSensitivity = 0.25f;
    [ValueRange(MinSensitivity, MaxSensitivity)] public float HelicopterNormalSensitivity = 1;
    [ValueRange(MinSensitivity, MaxSensitivity)] public float HelicopterZoomSensitivity = 0.25f;
    public EToggleOption GravityAssist_v2;
    public EToggleOption PitchReverse;
    [ValueRange(MinSensitivity, MaxSensitivity)] public float ArmyNormalSensitivity = 1;
    [ValueRange(MinSensitivity, MaxSensitivity)] public float ArmyZoomSensitivity = 1;
    public InputDeviceType InputDeviceType;
    public EToggleOption InputGuidance = EToggleOption.opened;
    public EToggleOption GamePadRumble = EToggleOption.opened;
    /// <summary>
    /// ApplyControl walks this in order. An entry with an unknown action is skipped but stays in
    /// the list, and one with a malformed path is logged without stopping those after it.
    /// </summary>
    public List<OverrideKey> overrideKeyList = [];
    public List<UICustom> uiCustomList_v3 = [];
    public EToggleOption CasualJoystick_v2 = EToggleOption.opened;
    [ValueRange(MinSensitivity, MaxSensitivity)] public float groundDirectionIndicatorSensitive = 1;
    [ValueRange(MinSensitivity, MaxSensitivity)] public float aviationDirectionIndicatorSensitive = 1;
    public EToggleOption separateFireButtonFireOnSub;
    [ValueRange(0, 100)] public float separateFireButtonSpacing = 20;
}

/// <summary>A key binding of the player.</summary>
public sealed class OverrideKey
{
    /// <summary>The action's GUID.</summary>
    public string actionId = "";

    /// <summary>Index of the replaced binding in the action.</summary>
    public int bindId;

    /// <summary>Path of the new control.</summary>
    public string overridePath = "";
}

/// <summary>The player's layout of a movable button.</summary>
public sealed class UICustom
{
    /// <summary>
    /// The default is the four-letter text, not a null reference, so a null check does not find an
    /// entry without a name.
    /// </summary>
    public string buttonName = "null";
    public Vector2 pos;
    public float scale = 1;
    public float alpha = 1;
}
