namespace Vantrel.Engine;

/// <summary>
/// A way of drawing the scene, such as thermal vision: every shader is asked for the pass with the profile's tag. Opaque materials without
/// such a pass are drawn by the stand-in, and transparent ones are left out.
/// </summary>
/// <param name="StandIn">Name of a shader whose pass has the same tag; empty for none.</param>
public sealed record RenderProfile(PassTag Tag, string StandIn = "")
{
    /// <summary>Normal drawing.</summary>
    public static readonly RenderProfile Forward = new(PassTag.Forward);

    /// <summary>Shows how warm things are. A material can set this with the parameter "_Heat", from 0 to 1.</summary>
    public static readonly RenderProfile Thermal = new(PassTag.Id("Thermal"), "thermal");

    private Material? _standIn;

    internal Material? ReplacementMaterial => StandIn.Length == 0 ? null : _standIn ??= new Material(Shaders.Get(StandIn));
}
