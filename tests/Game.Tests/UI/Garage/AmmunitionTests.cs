/*
 * Tests the ammunition panel of the garage with one tank, from the sliders on the shell cards to
 * the gun of a vehicle created for battle. The constructor sets a fresh home folder, begins the
 * garage, loads the tank and opens the panel. Sliders and move buttons change the stored slot
 * configuration, which both the panel and a new tank use. One test replaces the game in order to
 * prove that the choice survives a restart.
 */
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Garage;

public sealed class AmmunitionTests : IDisposable
{
    /// <summary>
    /// Not readonly, because the restart in the first test puts a new game here; Dispose then ends
    /// that one.
    /// </summary>
    private HeadlessGame _game;

    public AmmunitionTests()
    {
        // A home folder that outlasts a restart.
        GamePaths.Configure(["--home", TestHome.NewFolder()]);
        _game = GarageVisit.Begin();
        GarageManager.Instance.LoadVehicle(Vehicle);
        GarageVisit.WaitForVehicle(_game);
        _game.Click(_game.View<GaragePanel_ViewBinding>().AmmunitionButton);
        _game.Run(0.1f);
    }

    private static VehicleInfo Vehicle => VehicleInfoManager.Instance.GetVehicleInfoByGuid("panther_g", checkKey: true)!;
    private AmmunitionPanel_ViewBinding View => _game.View<AmmunitionPanel_ViewBinding>();
    private Panel Belt => View.BeltContainer.Part<Panel>("group-belt");
    /// <summary>
    /// Looked up anew on each access, so after a restart it shows what was read from disk and not
    /// an object of the previous game.
    /// </summary>
    private static CommonData.AmmunitionConfigure.AmmunitionSlotInfo Slot => AmmunitionUtil.FindConfig(Vehicle.GetVehicleName())!.slotInfoList[0];

    public void Dispose()
    {
        _game.Dispose();
        // The paths are shared by the whole process, so the common test folder is set again once
        // the game has ended.
        GamePaths.Configure(["--home", TestHome.Folder]);
    }

    [Fact]
    public void What_is_loaded_here_is_in_the_gun_in_battle_also_after_a_restart()
    {
        Control first = Belt.Children[0], second = Belt.Children[1];
        string[] names = [NameOn(first), NameOn(second)];
        int room = Slot.bulletArray.Sum();
        // Makes room first. If the gun holds 80 shells and the first kind had 50 of them, the
        // second kind can now grow by 50, and the total has to be 80 again.
        Slider(first).Value = 0;

        // The slider takes all of the remaining space, and no more.
        Slider(second).Value = room;
        Assert.Equal((0, room), (Slot.bulletArray.Min(), Slot.bulletArray.Sum()));
        _game.Click(second.Part<Button>("card-move-up"));
        Assert.Equal([names[1], names[0]], Belt.Children.Take(2).Select(NameOn));
        // Taken after the move, so the counts are already in the new order, in which the former
        // second shell comes first.
        int[] counts = [.. Slot.bulletArray];
        _game.Press(Key.Escape);
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.AMMUNITION_PANEL));
        AssertLoaded(counts, names[1]);

        // After the window is closed in the garage, the next start shows the same vehicle.
        _game.Dispose();
        _game = GarageVisit.Begin();
        Assert.Same(Vehicle, GarageManager.Instance.GetVehicle()!.VehicleInfo);
        AssertLoaded(counts, names[1]);
    }

    [Fact]
    public void Who_has_taken_all_shells_out_can_load_some_again()
    {
        // Goes through the sliders of all belts, not only the first, since the check below expects
        // zero for each gun.
        foreach (SliderField slider in View.BeltContainer.GetLogicalDescendants().OfType<SliderField>())
            slider.Value = 0;
        _game.Press(Key.Escape);
        _game.Run(0.2f);
        Assert.All(AmmunitionUtil.FindConfig(Vehicle.GetChoiceKey())!.slotInfoList, static gun => Assert.Equal(0, gun.bulletArray.Sum()));
        // A configuration without a single shell must not keep the panel from opening again.
        _game.Click(_game.View<GaragePanel_ViewBinding>().AmmunitionButton);
        _game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.AMMUNITION_PANEL), atMostSeconds: 2);
    }

    [Fact]
    public void The_chosen_shell_is_described()
    {
        List<BulletData> shells = ((VehicleInitSystem)GarageManager.Instance.GetVehicle()!).vehicleComponents.mainTankFire!.tankFireParam!.bulletData;
        // Works on a copy of the cards, so the loop doesn't depend on the collection staying
        // unchanged during the clicks.
        foreach (Control card in Belt.Children.ToArray())
        {
            _game.Click(card.Part<TextBlock>("card-name"));
            // Single also demands that no two shells of the gun share a name, as the name is all
            // that links a card to its data.
            BulletData shell = shells.Single(known => known.GetBulletName() == NameOn(card));
            Assert.Equal(shell.GetBulletName(), View.DetailNameLabel.Text);
            // The two sections depend on the kind of shell: penetration is shown only for those
            // that use the Demarre calculation, the explosion row only for explosive ones.
            Assert.Equal((shell.IsDemarrePeneration(), shell is AbstractExplosionBullet), (_game.IsSeen(View.PenSection), _game.IsSeen(View.StatExplosionRow)));
        }
    }

    /// <summary>
    /// Creates a second tank the way a battle does and waits until it is loaded. Its gun has to
    /// hold the counts in the order of the belt, with the first shell of the belt as the current
    /// one.
    /// </summary>
    private void AssertLoaded(int[] counts, string firstShell)
    {
        BaseInitSystem tank = CreateVehicleUtility.CreatePlayer(Vehicle, new(0, 1, 10), System.Numerics.Quaternion.Identity)!;
        _game.RunUntil(() => tank.IsLoaded, atMostSeconds: 20);
        TankFire gun = ((VehicleInitSystem)tank).vehicleComponents.mainTankFire!;
        Assert.Equal(counts, gun.bulletCountList);
        Assert.Equal(firstShell, gun.currentBullet!.GetBulletName());
        Assert.Empty(_game.Errors);
    }

    private static string NameOn(Control card) => card.Part<TextBlock>("card-name").Text!;

    private static SliderField Slider(Control card) => card.Part<SliderField>("card-slider");
}
