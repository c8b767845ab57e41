namespace Vantrel.Core;

/// <summary>What every run of the game needs before its first scene, with or without a window.</summary>
public static class GameStart
{
    public static void Prepare()
    {
        TypeNames.AddAll(typeof(GameStart).Assembly);
        SceneLayers.SetCollisions(Physics.Layers);
    }
}
