namespace Vantrel.Core;

/// <summary>Fills the drop-down lists of canvas screens.</summary>
public static class OptionUtil
{
    /// <summary>One choice for each pack of effects.</summary>
    public static void CreatePoolOption(Dropdown dropdown) =>
        dropdown.SetChoices(ExternalPoolResourceManager.Instance.GetIdentifiers().ConvertAll(static pack => pack.displayName));
}
