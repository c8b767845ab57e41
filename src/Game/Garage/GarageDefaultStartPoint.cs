namespace Vantrel.Core;

/// <summary>Where vehicles of some kinds stand in a garage, and which way they look.</summary>
public sealed class GarageDefaultStartPoint : SceneComponent
{
    public List<ESpaceType> spaceTypes = [];
}
