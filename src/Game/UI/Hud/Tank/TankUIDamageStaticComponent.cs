using System.Globalization;

namespace Vantrel.Core;

/// <summary>Damage dealt and blocked by the player's vehicle, and a sign for each kill.</summary>
public sealed class TankUIDamageStaticComponent : TankUIComponent
{
    private const float KillSeconds = 2.5f;

    private readonly Lifetime _killSign = new();

    public override void OnActivate()
    {
        base.OnActivate();
        view.runtimeHits.IsVisible = false;

        // Show the values that the vehicle already has: it may have fought before, under the player or a bot.
        UpdateDamageBar();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        IPawn pawn = VehicleComponents.basePawn!;
        Listen(pawn.totalDestroyed, OnDestroyedVehicleChanged);
        Listen(pawn.totalDamage, (_, _) => UpdateDamageBar());
        Listen(pawn.totalDestroyed, (_, _) => UpdateDamageBar());
        Listen(pawn.totalBlockDamage, (_, _) => UpdateDamageBar());
    }

    public override void OnDeactivate()
    {
        _killSign.End();
        base.OnDeactivate();
    }

    /// <summary>Damage dealt and damage blocked by armour; both in thousands if one is above 1000.</summary>
    public static string TallyOf(int damage, int blocked) => damage > 1000 || blocked > 1000
        ? string.Create(CultureInfo.InvariantCulture, $"{damage / 1000f:0.00}k/ {blocked / 1000f:0.00}k")
        : $"{damage}/ {blocked}";

    private void UpdateDamageBar()
    {
        IPawn pawn = VehicleComponents.basePawn!;
        view.totalDamage.Text = TallyOf(pawn.totalDamage.Get(), pawn.totalBlockDamage.Get());
        view.totalDestroy.Text = StringManager.Instance.GetString(pawn.totalDestroyed.Get());
    }

    private void OnDestroyedVehicleChanged(int before, int now)
    {
        if (now > before)
            ShowKillSign(now, _killSign.Begin()).Forget("The sign for a kill");
    }

    private async Task ShowKillSign(int kills, CancellationToken token)
    {
        view.runtimeHits.IsVisible = true;
        view.runtimeHitIcon.IsVisible = false;
        view.runtimeDestroyIcon.IsVisible = true;
        view.runtimeCount.Text = StringManager.Instance.GetString(kills);
        await Frame.Delay(KillSeconds, token);
        view.runtimeHits.IsVisible = false;
    }
}
