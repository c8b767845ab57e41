namespace Vantrel.Core;

/// <summary>A name or description in a content record: a key of the language tables, or a text with a few translations of its own.</summary>
[LuaApi]
public class BaseLocalizedName
{
    public bool isLocalizeTable;
    public string defaultName = "";
    public List<ItemLocalizedName> items = [];
    public string localizeTableKey = "";

    public BaseLocalizedName() { }

    public BaseLocalizedName(string defaultName) => this.defaultName = defaultName;

    public virtual string GetDisplayName() => defaultName;
}

/// <summary>One translation of a name.</summary>
[LuaApi]
public sealed class ItemLocalizedName
{
    /// <summary>The code that the language tables use for each Lang.</summary>
    public static readonly IReadOnlyDictionary<Lang, string> langEnumToString =
        new Dictionary<Lang, string> { [Lang.CN] = "CN", [Lang.EN] = "EN", [Lang.RU] = "RU" };

    public Lang lang;
    public string localizedName = "";

    public enum Lang { CN = 0, EN = 1, RU = 2 }
}

public static class ItemLocalizedNameExtension
{
    public static string ToLangString(this ItemLocalizedName.Lang lang) => ItemLocalizedName.langEnumToString.GetValueOrDefault(lang, "");
}
