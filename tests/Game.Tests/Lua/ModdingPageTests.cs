/*
 * Keeps the modding page true by doing what it says: the snippets are cut out of the page, written
 * to the paths it names in an own mods folder, and tried in a headless game. The files have to be
 * in place before the Battlefield starts, as the mods are read at the start. Afterwards the stored
 * number, the dialog on Insert and the game mode are checked.
 */
using System.Text.RegularExpressions;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Lua;

/// <summary>Follows the instructions of the page for modders exactly.</summary>
public sealed partial class ModdingPageTests : IDisposable
{
    private readonly OwnHome _home = new();

    public void Dispose() => _home.Dispose();

    [Fact]
    public void The_first_mod_works_as_the_page_promises()
    {
        string page = File.ReadAllText(Path.Combine(GamePaths.GameData, "..", "..", "docs", "modding.md"));
        MatchCollection files = Snippets().Matches(page);
        // Split gives one piece more than there are fences, so 3 json and 2 lua blocks make 4 + 3
        // - 2 = 5. A block whose path line doesn't fit the pattern fails here instead of being
        // left out silently.
        Assert.Equal(page.Split("```json").Length + page.Split("```lua").Length - 2, files.Count);
        foreach (Match file in files)
        {
            string path = Path.Combine(_home.Mods.FullName, file.Groups["path"].Value);
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            File.WriteAllText(path, file.Groups["text"].Value);
        }

        using var field = new Battlefield();
        HeadlessGame game = field.Game;
        Assert.Equal(1, StorageAPI.GetNumberValue("First", "starts", 0));
        game.Hold(Key.Insert);
        game.Run(0.5f);
        Assert.Equal("Hello from my first mod!", game.View<GameDialog_ViewBinding>().MessageLabel.Text);
        game.LetGo(Key.Insert);
        GameDialog.Hide();

        ILuaGameMode mode = LuaScriptableModManager.Instance.gameModeModList.Single(static mode => mode.modName == "Sightseeing");
        Assert.Equal("Me", mode.author);
        GameModeManager.Instance.StartGameMode(new LuaGameMode { GameMode = mode });
        // The mode loads a scene, so the camera has to be there and the loading over before the
        // mode is left again.
        game.RunUntil(() => BaseInitSystem.MainPlayer is FreeCameraInitSystem && !AssetBundleManager.IsLoadingScene, atMostSeconds: 60);
        game.Run(1);
        GameModeManager.Instance.ExitGameMode();
        game.GoOnToGarage();
        Assert.Empty(game.Errors);
    }

    /// <summary>Matches the name of a file and its content.</summary>
    [GeneratedRegex(@"^(\d\. )?`(?<path>(First-lua|User Sights)/[^`]+)`[^\n]*\n\n *```(json|lua)\n(?<text>.*?)```", RegexOptions.Singleline | RegexOptions.Multiline)]
    private static partial Regex Snippets();
}
