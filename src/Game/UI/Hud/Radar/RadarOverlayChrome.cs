using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>The frame of a radar or of active protection.</summary>
public interface IRadarChromeView
{
    Control Wrapper { get; }

    /// <summary>The handle for dragging.</summary>
    Control HeaderBar { get; }
    Button CollapseButton { get; }

    /// <summary>Summary in the header, which stays visible while the frame is folded.</summary>
    TextBlock StripLabel { get; }
}

/// <summary>Lets the player drag a frame and fold it to its header, and keeps both in the profile.</summary>
public sealed class RadarOverlayChrome(string saveGroup, IRadarChromeView view, Control boundary, string collapsedClass = "g-radar--collapsed")
{
    private const string SaveKeyCollapsed = "Collapsed";

    private readonly FloatingPanelDragHelper _drag = new(saveGroup, view.Wrapper, view.HeaderBar, boundary);
    private bool _collapsed;

    public void Register()
    {
        _drag.Register();
        view.CollapseButton.Click += OnCollapse;
        _collapsed = CommonDataManager.Instance.GetPropertyValue(saveGroup, SaveKeyCollapsed, false);
        Apply();
    }

    public void Unregister()
    {
        _drag.Unregister();
        view.CollapseButton.Click -= OnCollapse;
    }

    private void Apply()
    {
        view.Wrapper.Classes.Set(collapsedClass, _collapsed);
        view.CollapseButton.Content = _collapsed ? "+" : "–";
    }

    private void OnCollapse(object? sender, RoutedEventArgs e)
    {
        _collapsed = !_collapsed;
        CommonDataManager.Instance.SetPropertyValue(saveGroup, SaveKeyCollapsed, _collapsed);
        Apply();
    }
}

/// <summary>A screen that is one floating frame over the battle.</summary>
public abstract class FloatingOverlayCtrl : UIGameComponent
{
    private RadarOverlayChrome? _chrome;

    public override bool IsInSafeArea() => false;
    public override UiBand? GetPanelSettings() => UiBand.Battle;

    public override void OnDeactivate()
    {
        _chrome?.Unregister();
        _chrome = null;
        base.OnDeactivate();
    }

    /// <summary>Removes the screen's old children, and places the frame where the player left it.</summary>
    protected void BeginFrame(string saveGroup)
    {
        RemoveChildren();
        _chrome?.Unregister();
        _chrome = new RadarOverlayChrome(saveGroup, (IRadarChromeView)ViewResource, ViewResource.root);
        _chrome.Register();
    }
}
