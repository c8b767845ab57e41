using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Tests.Garage;

/// <summary>The player's actions on the vehicle in the garage.</summary>
internal static class GarageWork
{
    public static BaseInitSystem Vehicle => GarageManager.Instance.GetVehicle()!;

    /// <summary>Puts a vehicle on show, and gives it and the camera time to come to rest.</summary>
    public static BaseInitSystem Show(this HeadlessGame game, string guid)
    {
        GarageManager.Instance.LoadVehicle(TestField.Info(guid));
        GarageVisit.WaitForVehicle(game);
        game.Run(2);
        return Vehicle;
    }

    /// <summary>Takes a vehicle into a small battle.</summary>
    public static VehicleInitSystem Drive(this HeadlessGame game, string guid)
    {
        CommonDataManager.Instance.CreateVehicleCollection("Only").vehicleGuids = [guid];
        BattleSteps.Choose("nvn", ("FriendTankNum", 1), ("EnemyTankNum", 1));
        game.OpenForm(new NvsNGameMode());
        game.Confirm();
        game.RunUntil(() => !BattleSteps.IsShown(UDocUIEnum.LOADING_PANEL), atMostSeconds: 10);
        var pick = game.View<VehiclePickPanel_ViewBinding>();
        game.Click(pick.VPCollectionBar.Children[^1]);
        game.Click(pick.VPCardList.GetLogicalDescendants().OfType<TextBlock>().First(label => label.IsEffectivelyVisible && label.Text == TestField.Info(guid).GetDisplayName()));
        game.Deploy();
        game.RunUntil(() => BattleSteps.Player.IsAlive, atMostSeconds: 20);
        return (VehicleInitSystem)BattleSteps.Player.Vehicle!;
    }

    public static Button MenuEntry(string name)
    {
        GaragePanel_ViewBinding garage = PlayerHands.OpenView<GaragePanel_ViewBinding>();
        return garage.root.GetLogicalDescendants().OfType<Button>().Single(button => name.Equals(button.Tag));
    }

    /// <summary>Opens a screen by its entry in the vehicle's menu.</summary>
    public static T Open<T>(this HeadlessGame game, string entry, UDocUIEnum screen) where T : UdocUIViewResource => game.Open<T>(MenuEntry(entry), screen);

    /// <summary>Opens a screen by a button.</summary>
    public static T Open<T>(this HeadlessGame game, Control button, UDocUIEnum screen) where T : UdocUIViewResource
    {
        game.Click(button);
        game.RunUntil(() => UDocUIManager.Instance.IsUIShown(screen), atMostSeconds: 10);
        game.Run(0.1f);
        return game.View<T>();
    }

    /// <summary>The game's only component of this type.</summary>
    public static T Part<T>() => GameWorldRunner.World!.Entities.Values.SelectMany(static entity => entity.Components).OfType<T>().Single();

    /// <summary>A ray between two positions relative to the unit.</summary>
    public static Ray RayAt(BaseInitSystem unit, Vector3 from, Vector3 to) =>
        new(unit.GetPosition() + Vector3.Transform(from, unit.GetRotation()), Vector3.Normalize(Vector3.Transform(to - from, unit.GetRotation())));

    /// <summary>The material of the hull.</summary>
    public static Material Paint(this BaseInitSystem unit) =>
        ((VehicleInitSystem)unit).vehicleComponents.renderers.Find(static renderer => renderer.Object.Layer == SceneLayers.VehicleRig && renderer.Object.Name.Contains("Body"))!.Material!;

    public static Control Tagged(this Panel list, string tag) => list.Children.Single(item => tag.Equals(item.Tag));

    public static string Text(this Control root, string label) => root.Part<TextBlock>(label).Text!;
}
