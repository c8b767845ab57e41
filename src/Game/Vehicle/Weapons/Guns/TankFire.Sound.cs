namespace Vantrel.Core;

// Sounds of the gun.
public sealed partial class TankFire
{
    private readonly List<ReloadSound> _reloadSounds = [];
    private TankFireSndxComponent? _shots;

    public void OnControllerChanging() => _shots?.OnControllerChanging();

    public void OnControllerChanged()
    {
        _shots?.OnControllerChanged();
        if (!IsBotControl && !IsOwnerDestroyed && _reloadSounds.Count == 0)
            AddReloadSounds(tankFireParam!);
    }

    private void AddSounds(TankFireParameter gun)
    {
        if (gun.sndxBulletSound?.IsAllEventReferenceValid() != true)
        {
            NationType nation = vehicleInitSystem?.CurPlayerStateParam.nationType ?? NationType.NONE;
            gun.sndxBulletSound = SndxCompatibleManager.Instance.GetBulletSound(nation, bulletDataList.FirstOrDefault());
        }

        // Energy weapons have a sound of their own.
        if (gun.sndxBulletSound is not null && gun.fireState != FireState.Energy)
            _shots = AddChild<TankFireSndxComponent, TankFireSndxComponentConfig>(new() { tankFire = this });

        // A vehicle that is being assembled has no controller yet, so only its role tells whether it is the local player's.
        if (baseInitSystem?.InstanceNetType == InstanceNetType.LocalPlayer)
            AddReloadSounds(gun);
    }

    private void AddReloadSounds(TankFireParameter gun)
    {
        switch (ReloadPlugin)
        {
            case SimpleReloadPlugin simple when gun.isEnableSimpleReloadSound:
                AddReloadSound(gun.overrideSimpleReloadSound, () => simple.GetReloadLeftTime());
                break;
            case DrumReloadPlugin drum when gun.drumFire.isEnableDrumReloadSound:
                AddReloadSound(gun.drumFire.overrideDrumReloadSound, () => drum.GetDrumReloadTime().Slot);
                break;
            case EnergyReloadPlugin energy when gun.energyFire.isEnableEnergyReloadSound:
                AddReloadSound(gun.energyFire.overrideEnergyReloadSound, () => LeftIf(energy.IsEnergyEmpty()));
                break;
            case MagazineReloadPlugin magazine:
                TankFireParameter.AdvanceFireClass numbers = gun.advanceFireClass;
                if (numbers.isEnableSmallReloadSound)
                    AddReloadSound(numbers.overrideSmallReloadSound, () => LeftIf(magazine.IsMegaFullReloaded));
                if (numbers.isEnableLargeReloadSound)
                    AddReloadSound(numbers.overrideLargeReloadSound, () => LeftIf(!magazine.IsMegaFullReloaded));
                break;
        }

        // A magazine has two sounds: for the pauses between its shots, and for its replacement. Only one may play at a time.
        float? LeftIf(bool isItsTurn) => isItsTurn ? ReloadPlugin!.GetReloadLeftTime() : null;
    }

    private void AddReloadSound(ReloadSndxSoundParameter? own, Func<float?> timeLeft)
    {
        TankFireReloadSoundWrapper sound = AddChild<TankFireReloadSoundWrapper, TankFireReloadSoundWrapperConfig>(
            new() { ffPoint = GetFFPoint(), overrideParams = own });
        _reloadSounds.Add(new ReloadSound(sound, timeLeft));
    }

    private void UpdateSounds()
    {
        _shots?.OnUpdated();
        foreach (ReloadSound reload in _reloadSounds)
        {
            if (reload.TimeLeft() is { } seconds)
                reload.Sound.UpdateReload(seconds, isHeard: !IsBotControl);
        }
    }

    /// <summary>Stops the sounds of shots and of reloading. Called when the vehicle is destroyed or the gun removed.</summary>
    private void StopSounds()
    {
        _shots?.Stop();
        _shots = null;
        foreach (ReloadSound reload in _reloadSounds)
            reload.Sound.Stop();
        _reloadSounds.Clear();
    }

    /// <param name="Sound">Plays towards the end of the reload.</param>
    /// <param name="TimeLeft">Seconds to the end of the reload; 0 or null if there is none.</param>
    private readonly record struct ReloadSound(TankFireReloadSoundWrapper Sound, Func<float?> TimeLeft);
}
