namespace Vantrel.Core;

/// <summary>What the game's controls ask of the screens.</summary>
public static class UIEventUtil
{
    /// <summary>True if any screen shows something at this place that the pointer can touch, in pixels from the lower left.</summary>
    public static bool IsPointerOverUI(Vector2 screenPosition) => SceneHost.Current.Service<UiService>().Ui.Input.Pick(screenPosition) is not null;

    /// <summary>True while the player types: keys are letters then and no commands.</summary>
    public static bool IsTextInputFocused() => UDocUIManager.IsValid && UDocUIManager.Instance.IsTextInputFocused();

    /// <summary>True if the wheel scrolls something. Cameras do not zoom then. A caught mouse points at nothing.</summary>
    public static bool IsScrollInputUsedByUI() =>
        UDocUIManager.IsValid && SceneHost.Current.Service<DisplayService>().Display.Cursor != CursorMode.Locked &&
        UDocUIManager.Instance.IsWheelOverUI(SceneHost.Current.Service<UiService>().Ui.Input.PointerPosition);
}
