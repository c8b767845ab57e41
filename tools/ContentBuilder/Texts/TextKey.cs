using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Makes names that refer to the tables of texts.</summary>
internal static class TextKey
{
    public static LocalizedName Of(string key) => new() { isLocalizeTable = true, localizeTableKey = key };
}
