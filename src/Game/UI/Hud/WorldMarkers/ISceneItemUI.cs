namespace Vantrel.Core;

/// <summary>Something of the scene that has an icon on the screen and on the map.</summary>
public interface ISceneItemUI
{
    Texture? icon { get; }
    Vector3 iconPosition { get; }
    /// <summary>The icon waits at the edge of the screen while its place is beyond.</summary>
    bool isAlwaysOnScreen { get; }
    /// <summary>In metres. The pads of the enemy's base would stand where the player aims.</summary>
    float seenWithin => 300;
}
