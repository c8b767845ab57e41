using Avalonia.Controls;
using Avalonia.LogicalTree;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Tests.Garage;

/// <summary>The steps that lead a player into the garage, and the garage's elements.</summary>
internal static class GarageVisit
{
    public static HeadlessGame Begin(Edition? edition = null, ulong seed = 3)
    {
        HeadlessGame game = HeadlessGame.StartAsPlayer(seed, edition);
        // The restricted edition offers no sign-in.
        if (!GameDataManager.isSupervisedVersion)
            game.Click(game.View<LoginPanel_ViewBinding>().OfflineLoginButton);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 20);
        game.Click(game.View<LoginPanel_ViewBinding>().PlayButton);
        game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.GARAGE_PANEL), atMostSeconds: 20);
        WaitForVehicle(game);
        return game;
    }

    public static void WaitForVehicle(HeadlessGame game) =>
        game.RunUntil(() => GarageManager.Instance.GetVehicle() is { IsLoaded: true }, atMostSeconds: 20);

    public static int Voices(HeadlessGame game) => game.Host.Service<AudioService>().VoiceCount;

    /// <summary>The row of a setting in a list, if it is there.</summary>
    public static Control? Row(Panel list, string key) => list.GetLogicalDescendants().OfType<Border>().FirstOrDefault(
        row => row.Classes.Contains("row") && row.IsEffectivelyVisible && row.FindLogicalDescendantOfType<TextBlock>()?.Text == LocalizationManager.Get(key));

    /// <summary>Steps to another choice of a setting.</summary>
    public static void Step(HeadlessGame game, Panel list, string key, string way = "picker-next") => game.Click(Row(list, key)!.Part<Button>(way));

    public static Control[] Cards(GaragePanel_ViewBinding view) => [.. view.VehicleGrid.Children];

    /// <summary>The texts of all visible labels with a certain name below an element.</summary>
    public static string[] Names(Control root, string label = "name") => [.. Labels(root, label).Select(static text => text.Text!)];

    public static IEnumerable<TextBlock> Labels(Control root, string label = "name") =>
        root.GetVisualDescendants().OfType<TextBlock>().Where(text => text.Name == label && text.IsEffectivelyVisible);

    /// <summary>Picks vehicles in the picker that a screen has just opened.</summary>
    public static void Pick(HeadlessGame game, params string[] vehicles)
    {
        game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG), atMostSeconds: 5);
        BattleConfig_ViewBinding picker = game.View<BattleConfig_ViewBinding>();
        foreach (string name in vehicles.Select(static guid => TestField.Info(guid).GetDisplayName()))
        {
            game.Click(picker.VehiclePickerSearchField);
            picker.VehiclePickerSearchField.Value = name;
            game.Run(0.3f);
            game.Click(Labels(picker.VehiclePickerGrid).First(label => label.Text == name));
        }

        game.Click(picker.VehiclePickerBackButton);
    }

    /// <summary>Fills the catalogue with copies of the game's vehicles. They can be listed, but have no picture and no model.</summary>
    public static void FillCatalogue(int count)
    {
        VehicleInfo[] real = [.. VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: false).Where(static info => info is not AbstractDIYVehicleInfo)];
        for (int i = real.Length; i < count; i++)
        {
            VehicleInfo copy = real[i % real.Length].Copy();
            copy.vehicleName = copy.assetGuid = $"copy{i}";
            copy.streamingThumnail = new();
            VehicleInfoManager.Instance.TryAddPersistentExtraVehicleInfo(copy);
        }

        GarageManager.Instance.RefreshVehicleList();
    }

    public static string NameOn(Control card) => card.Part<TextBlock>("name").Text!;
}
