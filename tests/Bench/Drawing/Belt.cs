/*
 * Draws one tank track as 80 instances of a single mesh, without a scene object for each link.
 * While enabled, it keeps one render item in the render world with itself as the source, and Write
 * works out the place of every link from the game time alone.
 */
using System.Numerics;
using Vantrel.Engine;

namespace Vantrel.Bench.Drawing;

/// <summary>A track of eighty links that run around the wheels of one side.</summary>
internal sealed class Belt : SceneComponent, IInstanceSource
{
    private const int Links = 80;
    private const float Length = 5.4f;
    private const float Height = 0.9f;

    public Mesh Link = null!;
    public Material Steel = null!;
    public float Side;
    private RenderItem _item = null!;
    private RenderWorld _world = null!;

    /// <summary>
    /// Slightly larger than the path, which reaches 2.7 to the front and back and 0.93 up, to leave
    /// room for the links themselves.
    /// </summary>
    public Bounds InstanceBounds => new Bounds(new Vector3(Side - 0.3f, 0, -3.1f), new Vector3(Side + 0.3f, 1.1f, 3.1f)).Transformed(Transform.Matrix);

    public int PrepareInstances() => Links;

    public void Write(Span<InstanceRecord> records, in InstanceLook look)
    {
        ref readonly Matrix4x4 place = ref Transform.Matrix;
        // Together with the factor 0.05 below this makes 0.075 laps a second, about 13 s for one
        // lap.
        float run = GameTime.Now * 1.5f;
        for (int i = 0; i < records.Length; i++)
        {
            // The path of a link: back on top, down behind, forwards along the ground, up in front.
            float around = ((float)i / Links + run * 0.05f) % 1 * MathF.Tau;
            (float sin, float cos) = MathF.SinCos(around);
            Matrix4x4 link = Matrix4x4.CreateRotationX(-around);
            // At a quarter of a lap the sine is 1, and the link is at the top: height 0.93, z = 0.
            link.Translation = new Vector3(Side, Height / 2 + sin * Height / 2 + 0.03f, cos * Length / 2);
            // The link's own matrix comes first, then the tank's, so the belt moves with the tank.
            records[i] = new InstanceRecord(link * place, look);
        }
    }

    /// <summary>
    /// Link and Steel must be set by now, since the render item takes them here.
    /// </summary>
    protected override void OnEnabled()
    {
        _world = SceneHost.Current.Service<RenderPipeline>().World;
        _item = new RenderItem(Link, Steel) { Source = this, Layer = Object.Layer };
        _world.Add(_item);
    }

    protected override void OnDisabled() => _world.Remove(_item);
}
