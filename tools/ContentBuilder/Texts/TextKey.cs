using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>A name that stands in the tables of texts, in every language.</summary>
internal static class TextKey
{
    public static LocalizedName Of(string key) => new() { isLocalizeTable = true, localizeTableKey = key };
}
