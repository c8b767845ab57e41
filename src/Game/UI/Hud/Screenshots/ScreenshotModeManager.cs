namespace Vantrel.Core;

/// <summary>Screenshots: F12 takes one. F11, or an optional button on the screen, hides all screens.</summary>
public sealed class ScreenshotModeManager : IManager<ScreenshotModeManager>
{
    /// <summary>The theme hides all screens in an element with this class, including those that open later, but not the screenshot button.</summary>
    private const string HiddenScreensClass = "g-screenshot";

    private InputAction? _f11Action, _f12Action;
    private ScreenshotButtonCtrl? _buttonCtrl;

    public bool IsScreenshotMode { get; private set; }
    public bool IsButtonEnabled { get; private set; }

    private static RenderPipeline Pipeline => SceneHost.Current.Service<RenderPipeline>();

    public void SetButtonEnabled(bool enabled)
    {
        IsButtonEnabled = enabled;
        if (enabled)
        {
            UDocUIManager.Instance.ShowGameComponentUI<ScreenshotButtonCtrl>(UDocUIEnum.SCREENSHOT_BUTTON, button =>
            {
                _buttonCtrl = button;
                button.ButtonComponent.SetActiveState(IsScreenshotMode);
            });
            return;
        }

        SetScreenshotMode(false);
        _buttonCtrl = null;
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.SCREENSHOT_BUTTON);
    }

    public void ToggleScreenshotMode() => SetScreenshotMode(!IsScreenshotMode);

    /// <summary>Saves the next frame as the player sees it.</summary>
    public void CaptureScreenshot() => CaptureScreenshotAsync().Forget("A screenshot");

    /// <summary>Captures the next frame without any screens. Null if there is no window.</summary>
    public Task<PixelBlock?> CaptureWithoutUIAsync() => Pipeline.CaptureAsync(withInterface: false);

    protected override void OnFirstFrame()
    {
        Listen<ModeShowVictoryOrDefeatEvent>(_ => SetScreenshotMode(false));

        // Show the screens again after battles without a result, too, or the next screen would be invisible.
        Listen<ModeExitedEvent>(_ => SetScreenshotMode(false));
        Listen(GarageManager.Instance.inGarage, (_, _) => SetScreenshotMode(false));
        _f12Action = InputActionManager.Instance.AddInputButton("ScreenShot", "<Keyboard>/f12", _ => CaptureScreenshot());
        _f11Action = InputActionManager.Instance.AddInputButton("ScreenshotMode", "<Keyboard>/f11", _ => ToggleScreenshotMode());
    }

    protected override void OnRemoved()
    {
        _f11Action?.Disable();
        _f12Action?.Disable();
        if (!GameRoot.IsQuitting)
            SetScreenshotMode(false);
        base.OnRemoved();
    }

    private async Task CaptureScreenshotAsync()
    {
        ScreenshotSaver.HideNotice();
        if (await Pipeline.CaptureAsync() is not { } picture)
            return;

        if (!await ScreenshotSaver.SaveAndNotifyAsync(picture, () => !IsScreenshotMode))
            SetScreenshotMode(false);
    }

    private void SetScreenshotMode(bool isOn)
    {
        IsScreenshotMode = isOn;
        _buttonCtrl?.ButtonComponent.SetActiveState(isOn);
        SceneHost.Current.Service<UiService>().Ui.Documents.Classes.Set(HiddenScreensClass, isOn);
    }
}
