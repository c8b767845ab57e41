/*
 * Checks file names made from typed text, copying, compression and the battle rules that players
 * can edit. The last test points the static GamePaths at a new home, writes a battleConfig.yaml
 * there and lets ConfManager load it in a headless game, then puts the shared test home back.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Core;

public sealed class FileTests
{
    /// <summary>
    /// Blanks and signs such as : / ? are dropped, a closing dot too. If nothing usable is left,
    /// the name is Unnamed, and the device name con gets an underscore in front.
    /// </summary>
    [Theory]
    [InlineData(" my tank 1 ", "mytank1")]
    [InlineData("坦克: 3/4", "坦克34")]
    [InlineData("../../etc/passwd", "....etcpasswd")]
    [InlineData("..", "Unnamed")]
    [InlineData(" \t?", "Unnamed")]
    [InlineData("con.yaml", "_con.yaml")]
    [InlineData("a.", "a")]
    public void Players_texts_become_file_names_for_every_system(string typed, string name) => Assert.Equal(name, IOHelper.GetStringWithoutEmpty(typed));

    [Fact]
    public async Task A_copy_onto_itself_leaves_the_file_alone()
    {
        string file = Path.Combine(TestHome.NewFolder(), "one.txt");
        File.WriteAllText(file, "only one");
        // Source and target are one file here, so opening the target for writing before reading
        // would empty it.
        Assert.True(await IOHelper.DownloadAssetToFileAsync(file, file));
        Assert.True(await IOHelper.DownloadAssetToFileAsync(file, Path.Combine(Path.GetDirectoryName(file)!, "new", "two.txt")));
        Assert.Equal("only one", File.ReadAllText(file));
    }

    [Fact]
    public void Packed_bytes_come_back_and_cannot_flood_the_memory()
    {
        // Dividing by 1000 gives runs of 1000 equal bytes, from 0 to 99, which pack well.
        byte[] data = [.. Enumerable.Range(0, 100_000).Select(i => (byte)(i / 1000))];
        byte[] packed = GZipUtil.Compress(data);
        Assert.Equal(data, GZipUtil.Decompress(packed, data.Length));
        // The limit is exact: the true length passes, one byte less throws.
        Assert.Throws<BadDataException>(() => GZipUtil.Decompress(packed, data.Length - 1));
        Assert.Throws<BadDataException>(() => GZipUtil.Decompress([0xff, 1, 2, 3], 100));
    }

    /// <summary>
    /// The key is read as verion. A wrong number or an unknown key costs one error and leaves the
    /// defaults, 1 and 0.95; a partial file changes just what it names.
    /// </summary>
    [Theory]
    [InlineData("verion: 1\nramDamageCoff: 2", 2, 0.95f, null)]
    [InlineData("verion: 2\nramDamageCoff: 2", 1, 0.95f, "BattleConfig Yaml version error")]
    [InlineData("version: 1\nramDamageCoff: 2", 1, 0.95f, "Yaml Format error")]
    [InlineData("verion: 1\npenetrateRule:\n  minRandomRatio: 0.8", 1, 0.8f, null)]
    public void Players_can_change_the_rules_of_the_battle(string yaml, float ramming, float luck, string? error)
    {
        string home = TestHome.NewFolder();
        GamePaths.Configure(["--home", home]);
        try
        {
            // The file has to be there before the game starts, since ConfManager reads it once it
            // is added.
            File.WriteAllText(Path.Combine(GamePaths.Saves, "battleConfig.yaml"), yaml);
            using HeadlessGame game = HeadlessGame.Start(1, () => Scene.Create("root").Add<ConfManager>());
            game.RunUntil(() => ConfManager.Instance.isThreadComplete, atMostSeconds: 1);
            Assert.Equal((ramming, luck), (ConfManager.Instance.conf.ramDamageCoff, ConfManager.Instance.conf.pRule.minRandomRatio));
            // Without an expected error the search text is empty, which every line contains, so a
            // single error of whatever kind fails.
            Assert.Equal(error is null ? 0 : 1, game.Errors.Count(line => line.Contains(error ?? "")));

            string example = File.ReadAllText(Path.Combine(GamePaths.Saves, "battleConfig.yaml.default"));
            Assert.Contains("# @Comment: 撞击伤害系数 @Type: Single\nramDamageCoff: 1", example.ReplaceLineEndings("\n"));
            // The example that the game writes must itself be readable, even by the strict reader.
            Assert.Equal(1, Yaml.Read<Conf>(example, isStrict: true)!.versionCode);
        }
        finally
        {
            GamePaths.Configure(["--home", TestHome.Folder]);
        }
    }
}
