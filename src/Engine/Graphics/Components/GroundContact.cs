namespace Vantrel.Engine;

/// <summary>
/// Analytic ambient occlusion of a box on the ground below and around it. Without it, a thing seems to float wherever the sun throws no
/// shadow. The object's origin must be on the ground. Each view uses only the few contacts that are largest in it.
/// </summary>
public sealed class GroundContact : SceneComponent
{
    private RenderPipeline? _pipeline;

    /// <summary>Centre of the box, along the object's X and Z.</summary>
    [Stored] public Vector2 Center { get; set; }

    /// <summary>Width and length of the box.</summary>
    [Stored] public Vector2 Size { get; set; } = Vector2.One;

    /// <summary>Height of the box's underside above the ground. A high box darkens the ground less than a low one.</summary>
    [Stored] public float Clearance { get; set; }

    protected override void OnEnabled()
    {
        _pipeline = Object.Host.Service<RenderPipeline>();
        _pipeline.Contacts.Add(this);
    }

    protected override void OnDisabled() => _pipeline?.Contacts.Remove(this);
}
