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
    [Fact]
    public void A_first_start_reaches_the_garage_with_every_manager_and_package_and_without_an_error()
    {
        using HeadlessGame game = GarageVisit.Begin();
        Assert.Empty(game.Errors);
        Assert.Empty(AssetSys.Packages!.Unresolved);
        Assert.Equal(Directory.GetDirectories(Path.Combine(GamePaths.GameData, ResourceConsts.BUILT_IN_DIR)).Length, AssetSys.Packages.Resolved.Count);

        // One that no root attaches would be missed only by its first caller. The log of the start belongs to the editor.
        Assert.DoesNotContain(GameStart.Assemblies.SelectMany(static assembly => assembly.GetTypes()), static type =>
            type != typeof(StartupLog) && type is { IsAbstract: false, BaseType.IsGenericType: true } &&
            type.GetProperty(nameof(GameRoot.IsValid), BindingFlags.Public | BindingFlags.Static | BindingFlags.FlattenHierarchy)
                ?.GetValue(null) is false);
    }

    [Fact]
    public void Without_its_online_layer_the_game_is_played_alone()
    {
        using var player = new Gamer("Hermit", web: "", lobbyPort: 0);
        player.Answer();
        player.Do("start");
        PlayerReport report = player.Until(static report => report.IsInGarage, "the garage");
        Assert.Empty(report.Errors);
        Assert.Equal("False", player.Do("online"));
    }

    /// <summary>The list holds what packages and saved files may name, also classes that the game has not got yet.</summary>
    [Fact]
    public void Every_promised_name_whose_class_exists_leads_to_it()
    {
        using HeadlessGame game = HeadlessGame.Start(1, static () => { });
        ILookup<string, Type> classes = GameStart.Assemblies.SelectMany(static assembly => assembly.GetExportedTypes()).Where(static type => !type.IsAbstract).ToLookup(static type => type.Name);
        string[] promised = JsonSerializer.Deserialize<string[]>(File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "Data", "Profile", "stored-names.json")))!;
        string[] built = [.. promised.Where(name => classes.Contains(ShortOf(name)))];

        Assert.NotEmpty(built);
        Assert.All(built, name => Assert.True(TypeNames.TryFind(name, typeof(object), out Type? found) && classes[ShortOf(name)].Contains(found), $"{name} leads nowhere."));

        static string ShortOf(string name) => name[(name.LastIndexOf('.') + 1)..];
    }
}
