using Vantrel.Core.AssetSystem;
using Vantrel.Core.Utils;

namespace Vantrel.Core;

/// <summary>
/// The trajectories of one shot and its fragments inside a unit, drawn through the armour for the
/// killcam. The trace moves with the wreck.
/// </summary>
public sealed class ShotTrace : IDisposable
{
    /// <summary>In metres: the last part of the shell's flight, which shows where the shot came from, and the radii of the drawn shapes.</summary>
    private const float ApproachLength = 2.5f, CoreRadius = 0.02f, FragmentRadius = 0.007f, MarkRadius = 0.1f;

    /// <summary>Trajectories of fragments are cut off at this length: those that hit nothing would fill the picture.</summary>
    private const float MaxFragmentLength = 3;
    private const int RoundSides = 6;

    private readonly SceneObject _root;
    private readonly Mesh _mesh;

    /// <summary>Builds the trace, which is invisible until <see cref="Grow"/> is called.</summary>
    /// <param name="shot">The shot, in world space.</param>
    /// <param name="anchor">Moves with the unit.</param>
    public ShotTrace(InternalModuleDamageInfo shot, Transform anchor)
    {
        _root = Scene.Create("Shot trace", anchor);
        _root.Active = false;
        _root.Layer = SceneLayers.InternalReplay;
        _root.Transform.SetPose(shot.hitPoint, Quaternion.Identity);
        MeshRenderer renderer = _root.Add<MeshRenderer>();
        renderer.Mesh = _mesh = Build(shot);
        renderer.Shadows = ShadowMode.Off;
        PaintAsync(renderer).Forget("The colours of a shot's trace");
    }

    /// <summary>Colour of a kind of harm. The legend of the killcam explains these colours.</summary>
    public static Color ColorOf(EShellPointType harm) => harm switch
    {
        EShellPointType.Explosive => new Color(1, 0.42f, 0.12f),
        EShellPointType.Heat => new Color(0.3f, 0.88f, 1),
        EShellPointType.OverPressure => new Color(0.78f, 0.49f, 1),
        _ => new Color(1, 0.9f, 0.3f)
    };

    /// <summary>Lets the trajectories grow from the point of the hit.</summary>
    /// <param name="fraction">From 0 to 1.</param>
    public void Grow(float fraction)
    {
        _root.Active = fraction > 0;
        if (fraction > 0)
            _root.Transform.LocalScale = new Vector3(fraction);
    }

    public void Dispose()
    {
        if (!_root.IsGone)
        {
            _root.Active = false;
            _root.Destroy();
        }

        _mesh.Dispose();
    }

    private static async Task PaintAsync(MeshRenderer renderer)
    {
        Material? material = await SimpleResourceManager.Instance.LoadPersistentAssetAsync<Material>("replayshottrace.mat");
        if (renderer.Exists())
            renderer.Material = material;
    }

    /// <summary>Builds the mesh with the point of the hit as its origin, from which <see cref="Grow"/> scales it.</summary>
    private static Mesh Build(InternalModuleDamageInfo shot)
    {
        var builder = new MeshBuilder();
        for (int i = 0; i < shot.shellPoints.Count; i++)
        {
            shot.GetKernelPoint(i, out _, out EShellPointType harm);
            builder.Color = ColorOf(harm).Linear;
            (Vector3 start, Vector3 end) = shot.shellPoints[i];
            AddWay(start, start + (end - start) * MathF.Min(1, MaxFragmentLength / Vector3.Distance(start, end)), FragmentRadius);
        }

        // The shell itself and its hole are white: every other colour means a kind of harm, or the state of a module.
        builder.Color = Color.White;
        foreach ((Vector3 from, Vector3 to, _) in shot.kernelMovePoints)
            AddWay(from, to, CoreRadius);
        if (BulletUIDUtil.IsBullet(shot.bulletUid))
            AddWay(shot.hitPoint - shot.bulletDir * ApproachLength, shot.hitPoint, CoreRadius);
        builder.AddLathe(Vector3.Zero, Vector3.UnitY, RoundSides, (0, -MarkRadius), (MarkRadius, 0), (0, MarkRadius));
        return builder.Build("Shot trace");

        void AddWay(Vector3 from, Vector3 to, float radius)
        {
            float length = Vector3.Distance(from, to);
            if (length > radius)
                builder.AddLathe(from - shot.hitPoint, (to - from) / length, RoundSides, (radius, 0), (radius, length));
        }
    }
}
