using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>
/// Base of a radar scope. While anything on it moves, it is repainted thirty times a second, and at once when mode, range or number of
/// contacts change.
/// </summary>
public abstract class BaseRadarDisplayComponent : UIChildComponent, IUpdatable
{
    private const float RepaintInterval = 1f / 30;

    private float _sinceRepaint;
    private (int Contacts, ERadarWorkMode Mode, float Range)? _painted;

    /// <summary>Whether the last painted frame had moving parts, which must be erased once they are gone.</summary>
    private bool _hasMovement;

    public BaseRadarSystem? Radar { get; private set; }

    protected abstract ScopeCanvas Canvas { get; }

    protected virtual bool IsWorking => Radar is { IsActive: true };

    /// <summary>The element to hide while the radar does not work.</summary>
    protected virtual Control? ToggleRoot => null;

    /// <summary>Whether something on the scope moves, so that it must be repainted regularly.</summary>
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
        bool isWorking = IsWorking;
        ToggleRoot?.IsVisible = isWorking;
        if (!isWorking || !IsDisplayVisible)
            return;

        OnActiveUpdate(dt);
        var state = (Radar!.Contacts.Count, Radar.WorkMode, Radar.DisplayRange);
        if (!(ShouldRepaint || _hasMovement) || (_sinceRepaint += dt) < RepaintInterval && state == _painted)
            return;

        (_sinceRepaint, _painted, _hasMovement) = (0, state, ShouldRepaint);
        Canvas.InvalidateVisual();
    }

    protected abstract BaseRadarSystem? ResolveRadar();
    protected virtual void OnActiveUpdate(float dt) { }
    protected abstract void OnGenerateVisualContent(DrawingContext context);
}
