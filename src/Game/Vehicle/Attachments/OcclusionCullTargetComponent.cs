namespace Vantrel.Core;

/// <summary>Occlusion culling of a vehicle or soldier: hides it while terrain or buildings block the camera's view.</summary>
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

    /// <summary>Lets the unit be checked next. Call after a camera cut.</summary>
    public void RequestImmediateCheck() => NextCheckTime = 0;

    /// <summary>Shows the unit, whatever the last check found.</summary>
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

    /// <param name="viewPoints">Receives the points of which at least one must be visible.</param>
    /// <param name="probeIndex">Index of the point that is checked first.</param>
    protected abstract void BuildProbe(List<VirtualTransform> viewPoints, out int probeIndex, out Transform center, out float radius);

    /// <summary>Applies <see cref="IsVisible"/> to the unit's renderers.</summary>
    protected abstract void RefreshVisible();

    /// <summary>Updates a hidden unit, since the player may have switched occlusion culling on or off.</summary>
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
