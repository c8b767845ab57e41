/*
 * Checks the way of a text from a language table to the player: TextHelper parses the table, L10n
 * and LocalizationManager serve the running game, and PageTexts serves the web pages. The chosen
 * language is shared state that ChangeLanguage replaces, so the tests that depend on it start a
 * HeadlessGame first. Its error list shows whether a bad table was reported or a good one caused
 * complaints.
 */
using Microsoft.AspNetCore.Http;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests.Core;

public sealed class LanguageTests
{
    /// <summary>
    /// The input packs the edge cases together: the byte order mark and the spaces inside a key
    /// vanish, only the first equals sign separates, and a value keeps its leading space. Lines
    /// without an equals sign give no entry, the first of two equal keys wins, and the last line
    /// needs no line break.
    /// </summary>
    [Fact]
    public void A_table_is_read_line_by_line()
    {
        Dictionary<string, string> texts = TextHelper.TextAssetToDictionary("\uFEFFHello World = Hi = there\r\nno text\n\nEmpty=\r\nHelloWorld=second\nLast=one");
        Assert.Equal([("HelloWorld", " Hi = there"), ("Empty", ""), ("Last", "one")], texts.Select(text => (text.Key, text.Value)));
    }

    /// <summary>
    /// The second line is broken in three ways: an unclosed placeholder, an index beyond the
    /// arguments, and an end in the middle of a key. The good line must survive, and a single error
    /// must name the file.
    /// </summary>
    [Theory]
    [InlineData("Good=Load {0} of {1}\nBad=Load {0\n")]
    [InlineData("Good=Load {0} of {1}\nBad=Load {7}\n")]
    [InlineData("Good=Load {0} of {1}\nBa")]
    public void A_damaged_table_is_named_and_keeps_only_texts_that_can_be_shown(string table)
    {
        using HeadlessGame game = HeadlessGame.Start(1, static () => { });
        string path = Path.Combine(TestHome.NewFolder(), "Lang_XX");
        File.WriteAllText(path, table);
        Assert.Equal(["Good"], TextHelper.ReadTable(path).Keys);
        Assert.Contains("Lang_XX", Assert.Single(game.Errors));
    }

    [Fact]
    public void Screens_follow_the_players_language()
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        Assert.Equal(("Guest", "en-US", "1,310"), (L10n.Get("Guest"), LocalizationManager.GetBcp47(), LocalizationManager.Number(1310)));

        LocalizationManager.ChangeLanguage(ELangOption.de);
        // German groups digits with a narrow no-break space, U+202F, so an ordinary space would
        // fail here.
        Assert.Equal(("Gast", "de-DE", "1\u202F310"), (L10n.Get("Guest"), LocalizationManager.GetBcp47(), LocalizationManager.Number(1310)));
        // An unknown key comes back as its own text and is not logged as an error.
        Assert.Equal("No such key", L10n.Get("No such key"));
        Assert.Empty(game.Errors);
    }

    [Fact]
    public void A_servers_pages_speak_the_language_in_which_the_game_begins()
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        foreach (ELangOption language in Enum.GetValues<ELangOption>().Where(static option => option != ELangOption.system_lang))
        {
            LocalizationManager.ChangeLanguage(language);
            // Chinese is reported by region, by script or by neither, so several tags must lead to
            // the same option; a bare "zh" counts as simplified.
            string[] systems = language switch
            {
                ELangOption.cn => ["zh-CN", "zh-SG", "zh-Hans-HK", "zh"],
                ELangOption.trcn => ["zh-TW", "zh-HK", "zh-MO", "zh-Hant"],
                _ => [LocalizationManager.GetBcp47()]
            };
            foreach (string system in systems)
            {
                // PlayerLocale gets just the first two parts: "zh-Hans-HK" becomes "zh" and
                // "Hans", so the script decides and not Hong Kong, while "zh" leaves the second
                // part empty. The browser header carries the whole tag.
                string[] words = system.Split('-');
                var browser = new DefaultHttpContext { Request = { Headers = { AcceptLanguage = system } } };
                // The tag stands on both sides so that a failed comparison shows which one was
                // being tried.
                Assert.Equal((system, language, LocalizationManager.Get("WebSignIn")),
                    (system, LocalizationManager.LanguageOf(new PlayerLocale(words[0], words.ElementAtOrDefault(1) ?? "")), new PageTexts(new HttpContextAccessor { HttpContext = browser })["WebSignIn"]));
            }
        }

        Assert.Empty(game.Errors);
    }
}
