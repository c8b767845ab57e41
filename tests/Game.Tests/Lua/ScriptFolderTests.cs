/*
 * Checks how Lua files get from a mod's folder or package into the game, and which files must not.
 * The tests write mods into the folder of an own home, start a HeadlessGame on it and read the
 * outcome from StorageAPI, whose values outlast both a reload of the Lua environment and the end
 * of a game. Files have to be complete before a start, because the scripts are read then.
 */
using System.Text;
using Vantrel.ContentBuilder;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Xunit;

namespace Vantrel.Tests.Lua;

public sealed class ScriptFolderTests : IDisposable
{
    private const string Main = "Test-main.lua";

    private readonly ScriptMods _mods = new();

    public void Dispose() => _mods.Dispose();

    /// <summary>
    /// Both scripts count their starts in the storage. The folder script asks for a reload from
    /// within its own tick, when its environment is still in use, so the reload must wait until
    /// that call is over. On the second start its count is 2, which keeps it from asking again.
    /// </summary>
    [Fact]
    public void A_reload_waits_for_the_frame_and_brings_everything_back()
    {
        const string counting = """
            local M = Common()
            function M:OnStarted()
              local name = "NAME"
              local starts = StorageAPI.GetNumberValue("Reload", name, 0) + 1
              StorageAPI.SetNumberValue("Reload", name, starts)
              GameAPI.RegisterTick(function()
                if name == "folder" and starts == 1 then AssetBundleManager.ReloadEnv() end
              end)
            end
            function M:OnDispose() StorageAPI.SetNumberValue("Reload", "ended", StorageAPI.GetNumberValue("Reload", "ended", 0) + 1) end
            return M
            """;
        // The same script is used twice with different names, once as a plain file and once in a
        // bundle, so that the two count apart.
        string folder = _mods.Add("Reload", (Main, ""), ("user/common/counting.lua", counting.Replace("NAME", "folder")));
        File.WriteAllBytes(Path.Combine(folder, "packed.luacommon"), Packed("LuaCommonInstanceData", counting.Replace("NAME", "packed")));
        File.WriteAllBytes(Path.Combine(folder, "packed.luagamemode"), Packed("LuaGameModeInstanceData", "local M = GameMode() M.modName = 'Packed' return M"));

        using (HeadlessGame game = OwnHome.Start())
        {
            game.Run(1);
            // Two starts for each script, and one OnDispose from each of the two during the
            // reload.
            Assert.Equal((2, 2, 2), (Count("folder"), Count("packed"), Count("ended")));
            Assert.Single(LuaScriptableModManager.Instance.gameModeModList, static mode => mode.modName == "Packed");
            // At this save "ended" is still 2. The two calls of OnDispose at the end of the game
            // come later and raise it to 4, so the next game can find 4 only if the storage is
            // saved once more.
            StorageAPI.SaveStorage();
            game.Run(0.1f);
            Assert.Empty(game.Errors);
        }

        // Changes that scripts make at the end of the game are still saved.
        using HeadlessGame next = OwnHome.Start();
        Assert.Equal(4, Count("ended"));
    }

    /// <summary>An author packs a mod again and again, and tries a script in the game's folder meanwhile.</summary>
    [Fact]
    public async Task Scripts_that_need_each_other_go_along_in_a_package_and_his_own_stay_there()
    {
        string source = TestHome.NewFolder(), ready = Directory.CreateDirectory(Path.Combine(source, "files", "User", "common")).FullName;
        File.WriteAllText(Path.Combine(source, "mod.json"), """{ "guid": "test.pack", "author": "A", "localizedModName": { "defaultName": "Pack" } }""");
        File.WriteAllText(Path.Combine(source, "files", "Pack.luaentry"), """{ "authorName": "Test", "baseName": "Main" }""");
        File.WriteAllText(Path.Combine(source, "files", Main), "WORD = 'shared'");
        // WORD is a global set by the main script, so this works only if the main script has run
        // before the common ones.
        File.WriteAllText(Path.Combine(ready, "first.lua"), "local M = Common() function M:OnStarted() StorageAPI.SetStringValue('Pack', 'first', WORD) end return M");

        using var terminal = new Terminal();
        var packer = new ModPacker(source, GamePaths.Mods) { Form = PackageForm.Folder };
        Assert.Empty(await packer.Pack(terminal));
        // The one file is deleted from the source between two packings, the other is written
        // straight into the finished package and never exists in the source.
        string gone = Path.Combine(ready, "gone.lua"), own = Path.Combine(packer.Result, "User", "common", "own.lua");
        File.WriteAllText(gone, "error('gone')");
        Assert.Empty(await packer.Pack(terminal));
        File.Delete(gone);
        File.WriteAllText(own, "local M = Common() function M:OnStarted() StorageAPI.SetStringValue('Pack', 'own', WORD) end return M");
        // This packing has to remove gone.lua from the package and leave own.lua alone. If
        // gone.lua stayed, its error would show up among the errors of the game.
        Assert.Empty(await packer.Pack(terminal));

        // On Linux, the first start makes "user/common" beside the package's "User/common".
        for (int start = 0; start < 2; start++)
        {
            using HeadlessGame game = OwnHome.Start();
            game.Run(1);
            Assert.Equal(("shared", "shared"), (StorageAPI.GetStringValue("Pack", "first", ""), StorageAPI.GetStringValue("Pack", "own", "")));
            // The storage lasts until the next start, so the values are emptied to make the second
            // round prove that the scripts ran again.
            StorageAPI.SetStringValue("Pack", "first", "");
            StorageAPI.SetStringValue("Pack", "own", "");
            Assert.Empty(game.Errors);
        }
    }

    [Fact]
    public void No_name_leads_out_of_a_mod()
    {
        // Lies beside the mods folder and leaves a mark when it runs, however it was reached.
        string secret = Path.Combine(GamePaths.Mods, "..", "secret.lua");
        File.WriteAllText(secret, "StorageAPI.SetNumberValue('Escape', 'ran', 1)");
        // A failed require is swallowed by pcall, so a mark is left only when one of the names
        // could be loaded.
        string folder = _mods.Add("Escape", (Main, """
            for _, name in ipairs({ "linked", "links.secret", "...secret", "../../secret", "..\\..\\secret", "/etc/passwd" }) do
              if pcall(require, name) then StorageAPI.SetNumberValue("Escape", "ran", 1) end
            end
            """));
        try
        {
            File.CreateSymbolicLink(Path.Combine(folder, "linked.lua"), secret);
            Directory.CreateSymbolicLink(Path.Combine(folder, "links"), Path.GetDirectoryName(secret)!);
        }
        catch (IOException e) when (OperatingSystem.IsWindows())
        {
            Assert.Skip($"Windows lets only some users make links: {e.Message}");
        }

        // The same attempt through the names in an entry file, which has to end in one error that
        // mentions the file.
        File.WriteAllText(Path.Combine(folder, "second.luaentry"), """{"authorName": "../../", "baseName": "/../secret"}""");

        // A package inside the mod's folder must not be mounted.
        string inner = Directory.CreateDirectory(Path.Combine(AssetBundleManager.GetResFolder(new DirectoryInfo(folder)), "default", "Universal_inner")).FullName;
        File.WriteAllText(Path.Combine(inner, ModPackageInfo.FileName), """{ "guid": "inner" }""");

        using HeadlessGame game = OwnHome.Start();
        Assert.Equal(0, StorageAPI.GetNumberValue("Escape", "ran", 0));
        Assert.Single(ModErrorMgr.Instance.GetErrors("guid-Escape"), static error => error.ToString().Contains("secret"));
        Assert.False(AssetSys.Packages!.TryGetResolved("inner", out _));
    }

    private static int Count(string name) => (int)StorageAPI.GetNumberValue("Reload", name, 0);

    /// <summary>
    /// Builds a bundle with two entries: main.json names the type and points to the script by
    /// "#run.lua" within the same bundle. With two dollar signs, single braces stay part of the
    /// JSON and double ones insert a value.
    /// </summary>
    private static byte[] Packed(string type, string script)
    {
        var bundle = new BundleBuilder("main.json");
        bundle.Add("main.json", Encoding.UTF8.GetBytes($$"""{ "$type": "{{type}}", "script": { "$ref": "#run.lua" } }"""));
        bundle.Add("run.lua", Encoding.UTF8.GetBytes(script));
        return bundle.ToBytes();
    }
}
