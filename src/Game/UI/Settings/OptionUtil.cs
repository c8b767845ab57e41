namespace Vantrel.Core;

/// <summary>Fills the drop-down lists of canvas screens.</summary>
public static class OptionUtil
{
    /// <summary>Fills the list with a choice for each pack of effects.</summary>
    public static void CreatePoolOption(Dropdown dropdown) =>
        dropdown.SetChoices(ExternalPoolResourceManager.Instance.GetIdentifiers().ConvertAll(static pack => pack.displayName));
}
