namespace Vantrel.Engine;

/// <summary>
/// Keeps the light of the sky from the ground below and around something that stands on it. Without it a thing seems to float
/// wherever the sun throws no shadow. The object's origin lies on the ground, and only those nearest to a viewer count.
/// </summary>
public sealed class GroundContact : SceneComponent
{
    private RenderPipeline? _pipeline;

    /// <summary>The middle of what it covers, along the object's X and Z.</summary>
    [Stored] public Vector2 Center { get; set; }

    /// <summary>Width and length of what it covers.</summary>
    [Stored] public Vector2 Size { get; set; } = Vector2.One;

    /// <summary>How high its floor is. Below a high one it is hardly darker than beside it.</summary>
    [Stored] public float Clearance { get; set; }

    protected override void OnEnabled()
    {
        _pipeline = Object.Host.Service<RenderPipeline>();
        _pipeline.Contacts.Add(this);
    }

    protected override void OnDisabled() => _pipeline?.Contacts.Remove(this);
}
