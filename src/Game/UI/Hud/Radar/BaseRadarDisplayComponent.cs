using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>A scope. It is shown while its radar is on, and painted thirty times a second, or at once when that works differently.</summary>
public abstract class BaseRadarDisplayComponent : UIChildComponent, IUpdatable
{
    private const float RepaintInterval = 1f / 30;

    private float _sinceRepaint;
    private (int Contacts, ERadarWorkMode Mode, float Range)? _painted;

    public BaseRadarSystem? Radar { get; private set; }

    protected abstract ScopeCanvas Canvas { get; }

    /// <summary>What is hidden while the radar is off.</summary>
    protected virtual Control? ToggleRoot => null;

    /// <summary>False while there is nothing on it that moves.</summary>
    protected virtual bool ShouldRepaint => true;
    protected virtual bool IsDisplayVisible => true;

    public override void OnActivate()
    {
        base.OnActivate();
        Radar = ResolveRadar();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Canvas.Painter = OnGenerateVisualContent;
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        Canvas.Painter = null;
        _painted = null;
    }

    public virtual void Update(float dt)
    {
        bool isOn = Radar is { IsActive: true };
        ToggleRoot?.IsVisible = isOn;
        if (!isOn || !IsDisplayVisible)
            return;

        OnActiveUpdate(dt);
        var state = (Radar!.Contacts.Count, Radar.WorkMode, Radar.DisplayRange);
        if (!ShouldRepaint || (_sinceRepaint += dt) < RepaintInterval && state == _painted)
            return;

        (_sinceRepaint, _painted) = (0, state);
        Canvas.InvalidateVisual();
    }

    protected abstract BaseRadarSystem? ResolveRadar();
    protected virtual void OnActiveUpdate(float dt) { }
    protected abstract void OnGenerateVisualContent(DrawingContext context);
}
