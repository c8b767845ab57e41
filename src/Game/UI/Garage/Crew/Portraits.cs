namespace Vantrel.Core;

/// <summary>Shows portraits once they are loaded. A result is dropped if the element shows something else by then.</summary>
internal static class Portraits
{
    /// <summary>Shows the portrait for lists, in the outfit that the player has chosen.</summary>
    /// <param name="crew">Null empties the element.</param>
    public static void ShowPortrait(this Icon element, CrewData? crew) => element.ShowPortrait(crew is null ? null : CrewManager.Instance.AsyncLoadBasicAvatar(crew));

    /// <summary>Shows the portrait from a player's card, in the outfit stored there.</summary>
    /// <param name="crewGuid">For an unknown commander, the element stays empty.</param>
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
