namespace Vantrel.Core;

/// <summary>Lays snow on the roofs, rocks and branches of a map, whatever the weather. The map's own ground has painted snow.</summary>
public sealed class SnowCover : SceneComponent
{
    private static readonly ShaderProperty Amount = ShaderProperty.Id("_SnowCover");

    protected override void OnEnabled() => ShaderGlobals.Set(Amount, 1);
    protected override void OnDisabled() => ShaderGlobals.Set(Amount, 0);
}
