namespace Vantrel.Engine;

/// <summary>
/// Render items of a particle system: its particles and their ribbons. Effects come and go with every shot, so a resting system keeps them.
/// </summary>
internal sealed class ParticleItems
{
    private readonly RenderWorld _world;
    private readonly RenderItem _particles;
    private readonly RenderItem? _trails;

    private ParticleItems(ParticleSystem system, RenderWorld world, Mesh mesh, Material material)
    {
        _world = world;
        ParticleService service = system.Object.Host.Service<ParticleService>();
        _particles = Make(new CloudSource(system.Cloud, service), mesh, material);
        if (system.Trail?.Material is { } ribbon)
            _trails = Make(new TrailSource(system.Cloud, service), EffectPacking.Quad, ribbon);

        RenderItem Make(IInstanceSource source, Mesh mesh, Material material) => new(mesh, material)
        {
            Source = source,
            Layer = system.Object.Layer,
            Shadows = system.Look.Form == ParticleForm.Mesh ? ShadowMode.On : ShadowMode.Off,
            SortingOffset = system.Look.SortingOffset
        };
    }

    /// <summary>True if a camera drew the particles in the last frame.</summary>
    public bool WasSeen => _particles.LastSeen >= _world.FrameNumber;

    /// <summary>Adds the system's items to the world. Makes them first if necessary.</summary>
    public static ParticleItems? Match(ParticleItems? items, ParticleSystem system, RenderWorld world)
    {
        if (!world.IsDrawn)
            return null;

        ParticleLook look = system.Look;
        Mesh? mesh = look.Form == ParticleForm.Mesh ? look.Mesh : EffectPacking.Quad;
        if (items is null || !items.Shows(system, mesh))
        {
            items?.Leave();
            items = look.Material is { } material && mesh is not null ? new ParticleItems(system, world, mesh, material) : null;
        }

        items?.Enter();
        return items;
    }

    public void Leave()
    {
        _world.Remove(_particles);
        if (_trails is not null)
            _world.Remove(_trails);
    }

    private void Enter()
    {
        if (_particles.Container is not null)
            return;

        _world.Add(_particles);
        if (_trails is not null)
            _world.Add(_trails);
    }

    private bool Shows(ParticleSystem system, Mesh? mesh) =>
        _particles.Material == system.Look.Material && _particles.Mesh == mesh && _particles.Layer == system.Object.Layer &&
        _trails?.Material == system.Trail?.Material;

    /// <summary>Copies the records that the simulation has prepared.</summary>
    private static void Copy(InstanceRecord[] from, Span<InstanceRecord> to, in InstanceLook look)
    {
        for (int i = 0; i < to.Length; i++)
        {
            InstanceRecord record = from[i];
            record.Look = record.Look with { Material = look.Material, Flags = record.Look.Flags | look.Flags };
            to[i] = record;
        }
    }

    private sealed class CloudSource(ParticleSimulation cloud, ParticleService service) : IInstanceSource
    {
        public Bounds InstanceBounds => cloud.Bounds;

        public int PrepareInstances()
        {
            service.Finish();
            return cloud.RecordCount;
        }

        public void Write(Span<InstanceRecord> records, in InstanceLook look) => Copy(cloud.Records, records, look);
    }

    private sealed class TrailSource(ParticleSimulation cloud, ParticleService service) : IInstanceSource
    {
        // Enlarge the bounds: the far ends of ribbons lie where particles were a moment ago.
        public Bounds InstanceBounds => cloud.Bounds.Grown(cloud.Bounds.Extents.Length() + 1);

        public int PrepareInstances()
        {
            service.Finish();
            return cloud.Trails?.RecordCount ?? 0;
        }

        public void Write(Span<InstanceRecord> records, in InstanceLook look) => Copy(cloud.Trails!.Records, records, look);
    }
}
