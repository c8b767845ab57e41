namespace Vantrel.Engine;

/// <summary>
/// Changes post-processing everywhere, or for cameras in and near a box around its object, as large as the object's scale.
/// </summary>
public sealed class PostVolume : SceneComponent
{
    private RenderPipeline? _pipeline;

    [Stored] public PostProfile? Profile { get; set; }
    [Stored] public bool IsGlobal { get; set; } = true;

    /// <summary>Volumes with a higher priority are blended last.</summary>
    [Stored] public float Priority { get; set; }
    [Stored] public float Weight { get; set; } = 1;

    /// <summary>Distance outside the box over which the effect fades.</summary>
    [Stored] public float BlendDistance { get; set; }

    /// <summary>Strength of the volume at a position, from 0 to 1.</summary>
    internal float ShareAt(Vector3 position)
    {
        if (IsGlobal)
            return Math.Clamp(Weight, 0, 1);

        Vector3 scale = Transform.Scale;
        Vector3 inside = Vector3.Transform(position - Transform.Position, Quaternion.Conjugate(Transform.Rotation));
        Vector3 outside = Vector3.Max(Vector3.Abs(inside) - scale / 2, Vector3.Zero);
        float distance = outside.Length();
        float fraction = distance <= 0 ? 1 : BlendDistance <= 0 ? 0 : Math.Max(0, 1 - distance / BlendDistance);
        return fraction * Math.Clamp(Weight, 0, 1);
    }

    protected override void OnEnabled()
    {
        _pipeline = Object.Host.Service<RenderPipeline>();
        _pipeline.Volumes.Add(this);
    }

    protected override void OnDisabled() => _pipeline?.Volumes.Remove(this);
}
