/*
 * Fills the battle configuration form with data of a vehicle. Both ways to show it go through
 * Open, which sets up and empties the form and then runs the given fill action. The Build methods
 * append to the form one after the other, so the order of the calls is the order of the entries.
 * Battle statistics need a login and are appended later, when an asynchronous request has
 * finished. The wheel collider override is the only vehicle setting that can be changed here.
 */
using System.Globalization;
using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

/// <summary>Shows data of a vehicle in the battle configuration form, which keeps the pointer free.</summary>
public static class VehicleDataInfoUtil
{
    public static void ShowDetailedVehicleInfo(BaseInitSystem vehicle) => Open(form =>
    {
        form.AddSection("Overview");
        // Without vehicle data the form still opens, with nothing but this first section.
        if (vehicle.VehicleInfo is not { } info)
            return;

        string guid = info.GetLoadGUID();
        form.AddStats("VehicleName", info.GetDisplayName());
        form.AddButton(guid, "Copy", () => SceneHost.Current.Service<DisplayService>().Display.Clipboard = guid);
        // A vehicle of neither kind gets no technical data, but still its name, its GUID and the
        // statistics.
        if (vehicle is VehicleInitSystem ground)
            BuildTankContent(form, ground, info);
        else if (vehicle is FlightInitSystem aircraft)
            BuildFlightContent(form, aircraft.flightTextData!);

        // Leaves out the whole section, heading included. The login check in BuildBattleStats is a
        // separate one, which puts a hint in the section instead.
        if (!AccountManager.IsConfigured)
            return;

        form.AddSection("BattleStats");
        BuildBattleStats(form, guid);
    });

    /// <summary>Shows only the player's statistics with the vehicle.</summary>
    public static void ShowSimpleVehicleInfo(VehicleInfo vehicleInfo) => Open(form =>
    {
        form.AddSection("VehicleInfo");
        BuildBattleStats(form, vehicleInfo.GetLoadGUID());
    });

    public static void CloseVehicleInfo() => UDocUIManager.Instance.RemoveUI(UDocUIEnum.BATTLE_CONFIG);

    private static void Open(Action<BattleConfigCtrl> fill) => UDocUIManager.Instance.ShowGameComponentUI<BattleConfigCtrl>(UDocUIEnum.BATTLE_CONFIG, form =>
    {
        form.SetTitle("VehicleData");
        form.OnExitClicked = CloseVehicleInfo;
        form.SetConfirmVisible(false);
        // The form is also used under this UI id for other content, so old entries must go before
        // fill appends new ones.
        form.ClearOptions();
        fill(form);
    });

    private static void BuildTankContent(BattleConfigCtrl form, VehicleInitSystem vehicle, VehicleInfo info)
    {
        int number = 1;
        foreach (TankFire gun in vehicle.vehicleComponents.tankfireList)
        {
            form.AddBox($"{LocalizationManager.Get("FirePower")}-{number++}");
            BuildTankFireStats(form, gun);
        }

        // Turrets are counted from 1 again: two guns and one turret give the boxes 1 and 2 for
        // firepower, then a turret box 1.
        number = 1;
        foreach (TurretController turret in vehicle.vehicleComponents.turretControllerList)
        {
            form.AddBox($"{LocalizationManager.Get("Turret")}-{number++}");
            BuildTurretStats(form, turret);
        }

        (float forwards, float backwards, float turning) = vehicle.GetTopSpeeds();
        form.AddBox("Survivability");
        form.AddStats("HP", vehicle.CurPlayerStateParam.Health);
        form.AddBox("Mobility");
        form.AddStats("Mass", vehicle.CurEngineParam.Mass);
        form.AddStats("MaxSpeed", FormatNumber(forwards));
        // The key says minimum, but the value is the top speed in reverse.
        form.AddStats("MinSpeed", FormatNumber(backwards));
        form.AddStats("AngularVelocity", FormatNumber(turning));
        form.AddBox("Misc");
        form.AddStats("ViewRange", vehicle.GetViewDistance());
        form.AddStats("RepairCost", info.GetRepairCost(isMultiplayer: false));
        // The override is kept by load GUID and not by vehicle instance, so the GUID is all that
        // the builder needs.
        if (!GameDataManager.isSupervisedVersion && vehicle.vehicleTextData!.IsTrackController())
            BuildWheelOverride(form, info.GetLoadGUID());
    }

    private static void BuildTankFireStats(BattleConfigCtrl form, TankFire gun)
    {
        TankFireParameter numbers = gun.tankFireParam!;
        form.AddStats("Capacity", numbers.AmmoCount);
        // Each firing mode has its reload times in another place: a single value from the gun, a
        // long and a short time, or a list with a time per entry. A state without a case adds no
        // reload entry.
        switch (numbers.fireState)
        {
            case FireState.Simple:
                form.AddStats("ReloadTime", FormatNumber(gun.GetReloadTime()));
                break;
            case FireState.Advance:
                form.AddStats("MegaSize", numbers.advanceFireClass.MaxSmallAmmo);
                form.AddStats("LongReloadTime", FormatTenths(gun.GetReloadSpeedBuffedValue(numbers.advanceFireClass.LargeReloadTime)));
                form.AddStats("ShortReloadTime", FormatTenths(gun.GetReloadSpeedBuffedValue(numbers.advanceFireClass.SmallReloadTime)));
                break;
            case FireState.Drum:
                // If the times after the buff are 2, 2.5 and 10, the text is 2.0/2.5/10.0.
                form.AddStats("ReloadTime", string.Join('/', numbers.drumFire.reloadTime.Select(time => FormatTenths(gun.GetReloadSpeedBuffedValue(time)))));
                break;
        }

        if (GameDataManager.DispersionMode)
        {
            form.AddStats("AimTime", FormatTenths(numbers.fireSpread.aimTime));
            form.AddStats("Dispersion", FormatNumber(gun.BreechDispersionBuffedCoff.GetBuffValue(numbers.fireSpread.dispersion)));
        }

        // This entry and the next two go through bulletData in the same order, so the second
        // damage, velocity and penetration values belong to the same shell.
        form.AddStats("Damage", string.Join('/', numbers.bulletData.Select(shell => shell.GetDamage(gun, 0))));
        form.AddStats("Velocity", string.Join('/', numbers.bulletData.Select(static shell => FormatNumber(shell.velocity))));
        form.AddStats("Penetration", string.Join('/', numbers.bulletData.Select(shell => shell.GetPenetration(gun, 0))));
    }

    private static void BuildTurretStats(BattleConfigCtrl form, TurretController turret)
    {
        form.AddStats("TraverseSpeed", FormatNumber(turret.GetTurretDegreesPerSecond()));
        form.AddStats("ElevateSpeed", FormatNumber(turret.GetGunDegreesPerSecond()));
        form.AddStats("DepressAngle", FormatNumber(turret.turretParams.DownMaxDegree));
        form.AddStats("ElevateAngle", FormatNumber(turret.turretParams.UpMaxDegree));
    }

    private static void BuildFlightContent(BattleConfigCtrl form, FlightTextData data)
    {
        foreach (FlightFireData weapon in data.flightFireDatas)
        {
            form.AddBox(weapon.weaponName);
            form.AddStats("Capacity", weapon.TotalCapacity);
            form.AddStats("FireRate", $"{FormatNumber(weapon.RoundsPerMinute)}/min");
            form.AddStats("Dispersion", FormatNumber(weapon.dispersion));
        }

        form.AddBox("Survivability");
        form.AddStats("HP", data.HP);
        form.AddBox("Mobility");
        form.AddStats("Mass", data.mass);
        form.AddStats("MaxKnot", data.TopKnots);
    }

    private static void BuildWheelOverride(BattleConfigCtrl form, string guid)
    {
        // The positions of the toggle are indices into this array. The option names, the initial
        // index and the callback must therefore use the same array.
        WheelOverrideManager.WheelOverrideType[] kinds = Enum.GetValues<WheelOverrideManager.WheelOverrideType>();
        form.AddBox("WheelColliderOverride");
        form.AddText("WheelColliderDescription");
        // IndexOf returns -1 for a value that is not in the array, and Max turns this into the
        // first option.
        form.AddOptionToggle("WheelColliderOverride", [.. kinds.Select(static kind => kind.ToString())], Math.Max(0, Array.IndexOf(kinds, WheelOverrideManager.GetOverrideInfo(guid))),
            index => WheelOverrideManager.SetOverrideInfo(guid, kinds[index]));
    }

    private static void BuildBattleStats(BattleConfigCtrl form, string guid)
    {
        // The request is not awaited, so the form is usable at once and the numbers are appended
        // when they arrive. Forget takes the task together with a description of it.
        if (AccountManager.IsHttpLoginSucceed)
            FillBattleStats(form, guid).Forget("The statistics of a vehicle");
        else
            form.AddText(LKUtil.LogInToUse);
    }

    private static async Task FillBattleStats(BattleConfigCtrl form, string guid)
    {
        // The form may have been closed or refilled during the request.
        Panel host = form.AddEmbeddedContainer("battle-stats");
        VehicleDetailContent? detail = await AccountManager.Instance.GetVehicleDetail(guid);
        // The embedded panel gets no rows of its own and serves as a marker. If it has left the
        // tree, the form was closed or emptied meanwhile, and a late answer would add its rows to
        // other content.
        if (!((ILogical)host).IsAttachedToLogicalTree)
            return;
        // No answer is not the same as an answer without statistics: the first brings a notice,
        // the second a text in the form.
        if (detail is null)
        {
            AccountManager.ShowNoResponse();
            return;
        }

        // Matches only if there is neither a summary nor a recent battle. The negated pattern
        // covers a null list as well as an empty one.
        if (detail is { summary: null, recentBattles: not { Count: > 0 } })
            form.AddText("NoVehicleStats");
        if (detail.summary is { } all)
        {
            form.AddStats("Battles", all.battles);
            form.AddStats("TotalKilledNumber", all.kills);
            form.AddStats("Hit", all.hitCount);
            form.AddStats("TotalDamages", all.damage);
            form.AddStats("TotalBlockedDamages", all.blockedDamage);
        }

        // A null list counts as empty. Index() counts from 0, so 1 is added for the heading and
        // the first battle is #1.
        foreach ((int index, VehicleDetailBattleRecord battle) in (detail.recentBattles ?? []).Index())
        {
            // A timestamp below 1 counts as missing and gives a dash. Other values are Unix
            // milliseconds in UTC, converted to the local time of the computer.
            string start = battle.timestamp < 1 ? "-" : DateTimeOffset.FromUnixTimeMilliseconds(battle.timestamp).ToLocalTime().ToString("MM/dd HH:mm", CultureInfo.InvariantCulture);
            var duration = TimeSpan.FromMilliseconds(battle.durationMs);
            form.AddBox($"#{index + 1} - {start}");
            form.AddStats("Kills", battle.kills);
            form.AddStats("Hit", battle.hitCount);
            form.AddStats("Damage", battle.damage);
            form.AddStats("BlockDamage", battle.blockedDamage);
            // TotalMinutes includes the hours, which Minutes would drop: 3725000 ms gives 62m5s
            // and not 2m5s.
            form.AddStats("duration", $"{(int)duration.TotalMinutes}m{duration.Seconds}s");
        }
    }

    /// <summary>Rounds to two decimals, as buffs produce values with many more.</summary>
    private static string FormatNumber(float value) => value.ToString("0.##", CultureInfo.InvariantCulture);

    /// <summary>
    /// Keeps the decimal of whole numbers: 10 becomes 10.0 here, but 10 in FormatNumber.
    /// </summary>
    private static string FormatTenths(float value) => value.ToString("F1", CultureInfo.InvariantCulture);
}
