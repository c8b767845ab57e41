namespace Vantrel.Core;

/// <summary>Shows portraits when they arrive. An element that shows somebody else by then does not get it.</summary>
internal static class Portraits
{
    /// <summary>The one for lists, in the look that the player has chosen.</summary>
    /// <param name="crew">Null empties the element.</param>
    public static void ShowPortrait(this Icon element, CrewData? crew) => element.ShowPortrait(crew is null ? null : CrewManager.Instance.AsyncLoadBasicAvatar(crew));

    public static void ShowPortrait(this Icon element, Task<Texture?>? portrait)
    {
        element.Tag = portrait;
        element.Sprite = null;
        if (portrait is not null)
            Show(element, portrait).Forget("A portrait");
    }

    private static async Task Show(Icon element, Task<Texture?> portrait)
    {
        Texture? picture = await portrait;
        if (element.Tag == portrait)
            element.Sprite = UiSprite.Of(picture);
    }
}
