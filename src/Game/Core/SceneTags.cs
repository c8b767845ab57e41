namespace Vantrel.Core;

/// <summary>The tags of objects in the scene.</summary>
public static class SceneTags
{
    public const string TeamAStartPoint = "TeamAStartPoint";
    public const string TeamBStartPoint = "TeamBStartPoint";

    /// <summary>Patrol points of bots. Existing maps use this spelling.</summary>
    public const string PatrolPoint = "PatorlPoint";

    /// <summary>Armour plates.</summary>
    public const string HitBox = "HitBox";

    /// <summary>The camera that shows the game.</summary>
    public const string MainCamera = "MainCamera";

    public const string Default = SceneObject.NoTag;
}
