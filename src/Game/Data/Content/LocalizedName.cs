namespace Vantrel.Core;

/// <summary>A text of a piece of content, in the player's language.</summary>
[LuaApi]
public sealed class LocalizedName : BaseLocalizedName
{
    public LocalizedName() { }

    public LocalizedName(string defaultName) : base(defaultName) { }

    public override string GetDisplayName() =>
        isLocalizeTable ? LocalizationManager.Get(localizeTableKey) : GetDisplayNameFromItems(items, defaultName);

    /// <summary>The first text in the player's language, or the given one.</summary>
    public static string GetDisplayNameFromItems(List<ItemLocalizedName> items, string defaultName) =>
        items.Find(item => item.lang.ToLangString() == LocalizationManager.lang)?.localizedName ?? defaultName;
}
