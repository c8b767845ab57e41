using System.Numerics;
using Vantrel.Engine;

namespace Vantrel.Bench.Stress;

/// <summary>Drives a vehicle's model in a circle: its wheels turn and its tracks run, link by link.</summary>
internal sealed class RunningTank : SceneComponent
{
    private const float Radius = 5;
    private const float Speed = 2.5f;
    private const float MinLinkHeight = 0.08f;

    private readonly List<(Transform Wheel, float Radius)> _wheels = [];
    private readonly List<(BeltPath Path, ChainRenderer Links, float Side)> _belts = [];
    private Vector3 _home;
    private float _way;

    public float Phase;

    protected override void OnCreated()
    {
        _home = Transform.Position;
        _way = Phase * Radius;
        Transform dynamics = Transform.Find("VehicleDynamics")!;
        MeshRenderer link = dynamics.Find("TrackLink/Link")!.Object.Get<MeshRenderer>()!;
        foreach (string side in new[] { "Left", "Right" })
        {
            AddBelt(dynamics, side, link, dynamics.Find(side + "Track")!.Object.Get<MeshRenderer>()!);
        }
    }

    protected override void OnFrame(float dt)
    {
        _way += Speed * dt;
        float angle = _way / Radius;
        (float sin, float cos) = MathF.SinCos(angle);
        Transform.SetPose(_home + new Vector3(sin, 0, cos) * Radius, Quaternion.CreateFromAxisAngle(Vector3.UnitY, angle + MathF.PI / 2));
        foreach ((Transform wheel, float radius) in _wheels)
            wheel.LocalRotation = Quaternion.CreateFromAxisAngle(Vector3.UnitX, _way / radius % MathF.Tau);
        foreach ((BeltPath path, ChainRenderer links, float side) in _belts)
            links.CompleteAfter(Jobs.Schedule(new PlaceLinks(path, links.Links, side, _way), links.Links.Length, links.Links.Length));
    }

    private void AddBelt(Transform dynamics, string side, MeshRenderer link, MeshRenderer simple)
    {
        var circles = new List<(Vector2, float)>();
        float x = 0;
        var renderers = new List<MeshRenderer>();
        dynamics.Find(side + "Wheels")!.Object.Collect(renderers);
        dynamics.Find(side + "UpperWheels")!.Object.Collect(renderers);
        foreach (MeshRenderer wheel in renderers)
        {
            float radius = wheel.Mesh!.Bounds.Extents.Z;
            Vector3 middle = dynamics.ToLocal(wheel.Transform.Position);
            circles.Add((new Vector2(middle.Z, middle.Y), radius));
            _wheels.Add((wheel.Transform, radius));
            x += middle.X / renderers.Count;
        }

        var path = new BeltPath(circles);
        ChainRenderer links = Scene.Create(side + "Links", dynamics).Add<ChainRenderer>(c => (c.Meshes, c.Materials) = ([link.Mesh!], [link.Material!]));
        links.Object.Layer = link.Object.Layer;
        links.SetCount((int)MathF.Round(path.Length / link.Mesh!.Bounds.Size.Z));
        _belts.Add((path, links, x));

        // From far away, a simple track whose links are only painted replaces the modelled links.
        simple.Object.Add<LodGroup>(group => group.Levels =
        [
            new LodLevel { Height = MinLinkHeight, Renderers = [links] },
            new LodLevel { Renderers = [simple] }
        ]);
    }

    private readonly struct PlaceLinks(BeltPath path, WorldPose[] links, float side, float way) : IRangeJob
    {
        public void Execute(int start, int end)
        {
            // Links run along the path as fast as the tank drives.
            float step = path.Length / links.Length;
            for (int i = start; i < end; i++)
                links[i] = path.At(i * step - way, side);
        }
    }
}
