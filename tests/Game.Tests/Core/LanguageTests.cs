using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class LanguageTests
{
    [Fact]
    public void A_table_is_read_line_by_line()
    {
        Dictionary<string, string> texts = TextHelper.TextAssetToDictionary("\uFEFFHello World = Hi = there\r\nno text\n\nEmpty=\r\nHelloWorld=second\nLast=one");
        Assert.Equal([("HelloWorld", " Hi = there"), ("Empty", ""), ("Last", "one")], texts.Select(text => (text.Key, text.Value)));
    }

    [Fact]
    public void Screens_follow_the_players_language()
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        Assert.Equal(("Guest", "en-US"), (L10n.Get("Guest"), LocalizationManager.GetBcp47()));

        LocalizationManager.ChangeLanguage(ELangOption.de);
        Assert.Equal(("Gast", "de-DE"), (L10n.Get("Guest"), LocalizationManager.GetBcp47()));
        Assert.Equal("No such key", L10n.Get("No such key"));
        Assert.Empty(game.Errors);
    }
}
