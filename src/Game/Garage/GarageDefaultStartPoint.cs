namespace Vantrel.Core;

/// <summary>Position and rotation in a garage for certain types of vehicles.</summary>
public sealed class GarageDefaultStartPoint : SceneComponent
{
    public List<ESpaceType> spaceTypes = [];
}
