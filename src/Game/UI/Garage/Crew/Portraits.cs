namespace Vantrel.Core;

/// <summary>Shows portraits when they arrive. An element that shows somebody else by then does not get it.</summary>
internal static class Portraits
{
    /// <summary>The one for lists, in the look that the player has chosen.</summary>
    /// <param name="crew">Null empties the element.</param>
    public static void ShowPortrait(this Icon element, CrewData? crew) => element.ShowPortrait(crew is null ? null : CrewManager.Instance.AsyncLoadBasicAvatar(crew));

    /// <summary>The one that a player shows to others, in the look that he had given the commander then.</summary>
    /// <param name="crewGuid">Of a commander that is not there, the element stays empty.</param>
    public static void ShowPortrait(this Icon element, string crewGuid, int skinIndex) =>
        element.ShowPortrait(CrewManager.Instance.TryGetCrew(crewGuid, out CrewData? crew) ? CrewManager.Instance.AsyncLoadBasicAvatar(crew, skinIndex) : null);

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
