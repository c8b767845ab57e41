namespace Vantrel.Core.Data;

public sealed class DIYItemReference : DIYBaseReference
{
    private readonly List<VehicleDIYFloatingTextComponent> _dumps = [];

    /// <summary>Labels the item's modules in the workshop with their present names.</summary>
    public void PreviewDumps()
    {
        if (_dumps.Count == 0)
            _dumps.AddRange(InternalModules.Select(static module => CreateDump(module.GetDisplayName(), module.Transform)));
        foreach ((InternalModule module, VehicleDIYFloatingTextComponent dump) in InternalModules.Zip(_dumps))
        {
            dump.SetText(module.GetDisplayName());
            dump.SetVisibility(module.Object.Active);
        }
    }
}

public sealed class DIYTrailerReference : DIYBaseReference
{
    /// <summary>The trailer's own hitch, and the hitch that it offers to another trailer.</summary>
    public SceneObject? attachPoint;
    public SceneObject? attachablePoint;
    public RigidBody? trailerRigd;
    public ConfigurableJoint? configurableJoint;
    public List<TrailerWheelReference> trailerWheelReferences = [];

    /// <summary>The legs on which the trailer stands while it is detached.</summary>
    public List<SceneObject> legs = [];

    private readonly List<VehicleDIYFloatingTextComponent> _dumps = [];

    /// <summary>Labels the trailer's hitches in the workshop.</summary>
    public void PreviewDumps()
    {
        if (_dumps.Count == 0)
        {
            foreach ((string name, SceneObject? point) in new[] { (nameof(attachPoint), attachPoint), (nameof(attachablePoint), attachablePoint) })
            {
                if (point is not null)
                    _dumps.Add(CreateDump(name, point.Transform));
            }
        }

        _dumps.ForEach(static dump => dump.SetVisibility(true));
    }
}

public sealed class TrailerWheelReference
{
    /// <summary>The visible wheel, which rotates.</summary>
    public SceneObject? visualWheelGo;
    public WheelCollider? wheelCollider;
}

public sealed class DIYSelfExplosionReference : DIYBaseReference
{
    public SceneObject? explosionPoint;
}
