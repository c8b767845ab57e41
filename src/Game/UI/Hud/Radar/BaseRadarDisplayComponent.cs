using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>A scope. It is shown and painted while its radar is on.</summary>
public abstract class BaseRadarDisplayComponent : UIChildComponent, IUpdatable
{
    public BaseRadarSystem? Radar { get; private set; }

    protected abstract ScopeCanvas Canvas { get; }

    /// <summary>What is hidden while the radar is off.</summary>
    protected virtual Control? ToggleRoot => null;

    /// <summary>False for a scope that knows better when it has to be painted than at every frame.</summary>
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
    }

    public virtual void Update(float dt)
    {
        bool isOn = Radar is { IsActive: true };
        ToggleRoot?.IsVisible = isOn;
        if (!isOn || !IsDisplayVisible)
            return;

        OnActiveUpdate(dt);
        if (ShouldRepaint)
            Canvas.InvalidateVisual();
    }

    protected abstract BaseRadarSystem? ResolveRadar();
    protected virtual void OnActiveUpdate(float dt) { }
    protected abstract void OnGenerateVisualContent(DrawingContext context);
}
