namespace Vantrel.Core;

/// <summary>UI queries for game controls.</summary>
public static class UIEventUtil
{
    /// <summary>True if the pointer can hit an element of a screen at this position, in pixels from the lower left corner.</summary>
    public static bool IsPointerOverUI(Vector2 screenPosition) => SceneHost.Current.Service<UiService>().Ui.Input.Pick(screenPosition) is not null;

    /// <summary>True while the player types, so that keys must not trigger actions.</summary>
    public static bool IsTextInputFocused() => UDocUIManager.IsValid && UDocUIManager.Instance.IsTextInputFocused();

    /// <summary>True if a turn of the wheel belongs to a screen, so that cameras must not zoom. A locked mouse scrolls nothing.</summary>
    public static bool IsScrollInputUsedByUI() =>
        UDocUIManager.IsValid && SceneHost.Current.Service<DisplayService>().Display.Cursor != CursorMode.Locked &&
        UDocUIManager.Instance.IsWheelOverUI(SceneHost.Current.Service<UiService>().Ui.Input.PointerPosition);
}
