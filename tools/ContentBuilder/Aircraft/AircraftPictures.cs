/*
 * Stands an assembled aircraft on its wheels and derives fixed camera positions from its bounds.
 * The constructor levels the mesh once, hands it to the ray tracer and keeps its middle and size,
 * which the cameras read later, so that the views scale with the aircraft.
 */
namespace Vantrel.ContentBuilder;

/// <summary>Renders pictures of aircraft, for their authors and for the game.</summary>
public sealed class AircraftPictures
{
    private readonly Vector3 _middle;
    private readonly float _size;

    /// <summary>Places the aircraft on the meadow, on all its wheels.</summary>
    public AircraftPictures(Airframe frame, TextureAtlas atlas)
    {
        Vector3 Foot(Leg leg) => leg.Axle - Vector3.UnitY * leg.File.Radius;
        // An aircraft without legs throws here.
        Vector3 front = frame.Legs.Select(Foot).MaxBy(foot => foot.Z), rear = frame.Legs.Select(Foot).MinBy(foot => foot.Z);
        // Brings the foremost and rearmost wheels to one height: feet that differ by 0.5 m over 5
        // m need 5.7°. The next step moves that height to zero.
        Matrix4x4 tilt = Matrix4x4.CreateRotationX(Atan2(front.Y - rear.Y, front.Z - rear.Z));
        ChartMesh parked = frame.Assembled().Transformed(tilt * Matrices.At(0, -Vector3.Transform(front, tilt).Y, 0));
        Preview = new PreviewRayTracer(parked, atlas);
        Bounds all = Bounds.Of([.. parked.Vertices.Select(vertex => vertex.Position)]);
        (_middle, _size) = (all.Center, Max(all.Size.X, all.Size.Z));
    }

    public PreviewRayTracer Preview { get; }

    public PreviewRayTracer.Camera Front => From(new Vector3(-0.95f, 0.36f, 1.1f), 23, new Vector3(0, -0.02f, 0.07f));
    public PreviewRayTracer.Camera Rear => From(new Vector3(0.85f, 0.55f, -1.1f), 26);
    public PreviewRayTracer.Camera Side => From(new Vector3(-4, 0.02f, 0), 8.5f);
    public PreviewRayTracer.Camera Top => From(new Vector3(-0.3f, 4, 0), 15);

    private PreviewRayTracer.Camera From(Vector3 way, float fieldOfView, Vector3 aside = default) => new(_middle + way * _size, _middle + aside * _size, fieldOfView);
}
