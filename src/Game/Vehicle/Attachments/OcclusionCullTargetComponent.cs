namespace Vantrel.Core;

/// <summary>The part of a unit that hides it while ground or houses stand between it and the camera. Each kind of unit derives its own.</summary>
public abstract class OcclusionCullTargetComponent<T> : GameComponent<T>, IOcclusionCullTarget where T : struct
{
    private readonly List<VirtualTransform> _viewPoints = [];
    private readonly PropValue<bool> _isVisible = new(true);

    public virtual int CullingIndex { get; set; } = -1;
    public virtual float NextCheckTime { get; set; }
    public virtual IReadOnlyList<VirtualTransform> ViewPoints => _viewPoints;
    public virtual int ProbeViewPointIndex { get; private set; }
    public virtual Transform? CenterTransform { get; private set; }
    public virtual float BoundingRadius { get; private set; }
    public bool IsVisible => _isVisible.Get();

    public abstract BaseInitSystem Host { get; }

    public virtual void ApplyVisibility(bool visible) => _isVisible.Set(visible);

    /// <summary>The view has jumped: the unit is looked at next.</summary>
    public void RequestImmediateCheck() => NextCheckTime = 0;

    /// <summary>Shows the unit, whatever was found out last.</summary>
    public void RestoreVisible()
    {
        _isVisible.Set(true);
        ApplyVerdict();
    }

    public override void OnActivate()
    {
        base.OnActivate();
        _viewPoints.Clear();
        BuildProbe(_viewPoints, out int probeIndex, out Transform center, out float radius);
        (ProbeViewPointIndex, CenterTransform, BoundingRadius) = (probeIndex, center, radius);
        ApplyVerdict();
        VehicleOcclusionPlugin.Instance?.Register(this);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        VehicleOcclusionPlugin.Instance?.Unregister(this);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_isVisible, (_, _) => ApplyVerdict());
        Listen(BaseGraphicSetting.OnGraphicChanged, HandleGraphicChanged);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _viewPoints.Clear();
        _isVisible.Reset();
        CenterTransform = null;
        CullingIndex = -1;
        NextCheckTime = 0;
        ProbeViewPointIndex = 0;
        BoundingRadius = 0;
    }

    /// <param name="viewPoints">Takes the points of which one must be seen.</param>
    /// <param name="probeIndex">The one that is tried first.</param>
    protected abstract void BuildProbe(List<VirtualTransform> viewPoints, out int probeIndex, out Transform center, out float radius);

    /// <summary>Makes the unit look as <see cref="IsVisible"/> says.</summary>
    protected abstract void RefreshVisible();

    /// <summary>The player may have switched the hiding itself on or off.</summary>
    private void HandleGraphicChanged(BaseGraphicSetting setting)
    {
        if (!IsVisible)
            RefreshVisible();
    }

    private void ApplyVerdict()
    {
        RefreshVisible();
        VisionPlugin.Instance?.SetRenderVisible(Host, IsVisible);
    }
}
