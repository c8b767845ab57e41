namespace Vantrel.Core;

/// <summary>Manages the canvas screens.</summary>
public sealed class UIManager : ScreenManagerBase<UIManager, UIEnum, CanvasGameComponent>
{
    public void ShowUI(UIEnum key) => ShowGameComponentUI(key);

    /// <summary>Closes all screens that are not persistent. Call this when the assets of a battle or garage are unloaded.</summary>
    public void RemoveAllNonPersistentUIs()
    {
        foreach (UIEnum key in Screens.Where(static screen => !screen.Value.IsPersistent()).Select(static screen => screen.Key).ToArray())
            RemoveUI(key);
    }

    protected override void Load(UIEnum key, CanvasGameComponent screen, Action<UiCanvas?> arrived) =>
        SimpleResourceManager.Instance.Instantiate(screen.GetLoadPath(), root =>
        {
            UiCanvas? canvas = root?.Get<UiCanvas>();
            canvas?.Band = screen.GetPanelSettings();
            canvas?.Order = screen.GetUIOrder();
            arrived(canvas);
        });

    protected override void OnReopened(CanvasGameComponent open, Action<CanvasGameComponent>? callback)
    {
        open.Show();
        callback?.Invoke(open);
    }
}
