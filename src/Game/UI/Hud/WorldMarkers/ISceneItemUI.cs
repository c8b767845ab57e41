namespace Vantrel.Core;

/// <summary>An object of the scene that has an icon on the screen and on the map.</summary>
public interface ISceneItemUI
{
    Texture? icon { get; }
    Vector3 iconPosition { get; }
    /// <summary>Whether the icon is clamped to the screen's edge while its point is out of view.</summary>
    bool isAlwaysOnScreen { get; }
    /// <summary>
    /// Distance up to which the icon is visible, in metres; ignored if it is always on the screen. Limited, as the icons of the enemy's base
    /// would otherwise cover the point at which the player aims.
    /// </summary>
    float seenWithin => 300;
}
