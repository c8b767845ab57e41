using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Loading screen, with progress.</summary>
public sealed class LoadingXmlCtrl : UIGameComponent
{
    private LoadingXmlComponent _loadingComponent = null!;

    /// <summary>The loading screen that is open now.</summary>
    public static LoadingXmlCtrl? Current { get; private set; }

    /// <summary>Whether the screen shows its image, not only a dark background. Applies only to the next time that the screen opens.</summary>
    public bool ShowBackground { get; set; } = true;

    public override string GetLoadPath() => "loading_ui.udoc";
    public override int GetUIOrder() => 999;
    public override Type GetViewType() => typeof(LoadingPanel_ViewBinding);
    public override bool IsInSafeArea() => false;
    public override UiBand? GetPanelSettings() => UiBand.Top;

    /// <summary>Replaces the text of the current step.</summary>
    public void UpdateSceneLoadStatus(string text) => _loadingComponent.SetSceneLoadStatus(text);

    public override void OnActivate()
    {
        Current = this;
        SceneHost.Current.IsUncapped = true;
        _loadingComponent = AddChild<LoadingXmlComponent>();
    }

    public override void OnDeactivate()
    {
        if (Current == this)
        {
            Current = null;
            SceneHost.Current.IsUncapped = false;
        }

        base.OnDeactivate();
    }

    public override void OnShown()
    {
        _loadingComponent.OnShown();
        ShowBackground = true;
    }
}

public sealed class LoadingPanel_ViewBinding : UdocUIViewResource
{
    public Control Root = null!;
    public Image Background = null!;
    public Control BackgroundOverlay = null!;
    public Control Spinner = null!;
    public TextBlock StatusLabel = null!;
    public TextBlock DetailLabel = null!;
    public TextBlock AdviceLabel = null!;
    public TextBlock LogLabel = null!;
}
