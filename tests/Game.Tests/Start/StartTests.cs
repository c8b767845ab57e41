/*
 * Checks what a complete start must deliver: resolved packages, managers that are ready, play
 * without the online layer, and type names that still lead to classes. The first test works inside
 * this process and the second drives a separate game process through text commands and reports.
 * The last compares a stored list of names with the classes in the game's assemblies.
 */
using System.Reflection;
using System.Text.Json;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.Garage;
using Xunit;

namespace Vantrel.Tests.Starting;

public sealed class StartTests
{
    /// <summary>
    /// The manager check finds the static IsValid through the base classes. A type without that
    /// property yields null, which "is false" does not match, so only a manager reporting false
    /// fails.
    /// </summary>
    [Fact]
    public void A_first_start_reaches_the_garage_with_every_manager_and_package_and_without_an_error()
    {
        using HeadlessGame game = GarageVisit.Begin();
        Assert.Empty(game.Errors);
        Assert.Empty(AssetSys.Packages!.Unresolved);
        // Every built-in folder must have become a resolved package, so a folder that is skipped
        // silently is noticed by the count.
        Assert.Equal(Directory.GetDirectories(Path.Combine(GamePaths.GameData, ResourceConsts.BUILT_IN_DIR)).Length, AssetSys.Packages.Resolved.Count);

        // No class may be a manager without a root, which would only fail at its first use. StartupLog is exempt, since it belongs to the editor.
        Assert.DoesNotContain(GameStart.Assemblies.SelectMany(static assembly => assembly.GetTypes()), static type =>
            type != typeof(StartupLog) && type is { IsAbstract: false, BaseType.IsGenericType: true } &&
            type.GetProperty(nameof(GameRoot.IsValid), BindingFlags.Public | BindingFlags.Static | BindingFlags.FlattenHierarchy)
                ?.GetValue(null) is false);
    }

    [Fact]
    public void Without_its_online_layer_the_game_is_played_alone()
    {
        using var player = new GameProcess("Hermit", web: "", lobbyPort: 0);
        player.Answer();
        player.Do("start");
        PlayerReport report = player.Until(static report => report.IsInGarage, "the garage");
        Assert.Empty(report.Errors);
        // The answer comes from another process as text, hence the string instead of a bool.
        Assert.Equal("False", player.Do("online"));
    }

    /// <summary>
    /// Type names that packages and saved files may use. Some of these classes the game has never had, or only as a base for others.
    /// </summary>
    [Fact]
    public void Every_promised_name_leads_to_its_class()
    {
        // The order must follow stored-names.json, since the comparison below is by sequence. A
        // name that gains a concrete class has to leave this list.
        string[] never =
        [
            "Canvas_UIViewResource", "DIYMapItemComponent", "DecalPanel_UIViewResource", "EquipmentPanel_UIViewResource", "GameModePanel_UIViewResource",
            "GameSettingPanel_UIViewResource", "Minimap_ViewBinding", "PrivacyPanel_UIViewResource", "PrivacyUICtrl", "ReplayPanel_UIViewResource"
        ];
        using HeadlessGame game = HeadlessGame.Start(1, static () => { });
        // Abstract classes are left out, so a name that exists only as a base counts as missing. A
        // lookup permits several classes of one short name and gives an empty sequence for an
        // unknown one.
        ILookup<string, Type> classes = GameStart.Assemblies.SelectMany(static assembly => assembly.GetExportedTypes()).Where(static type => !type.IsAbstract).ToLookup(static type => type.Name);
        string[] promised = JsonSerializer.Deserialize<string[]>(File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "Data", "Profile", "stored-names.json")))!;

        Assert.Equal(never, promised.Where(name => !classes.Contains(ShortOf(name))).Select(ShortOf));
        // The class found must also bear the promised short name, so a name that resolves to some
        // unrelated type fails.
        Assert.All(promised.Where(name => !never.Contains(ShortOf(name))), name => Assert.True(TypeNames.TryFind(name, typeof(object), out Type? found) && classes[ShortOf(name)].Contains(found), $"{name} leads nowhere."));

        // "A.B.Hull" gives "Hull". Without a dot LastIndexOf returns -1, so the cut starts at 0
        // and keeps the whole name.
        static string ShortOf(string name) => name[(name.LastIndexOf('.') + 1)..];
    }
}
