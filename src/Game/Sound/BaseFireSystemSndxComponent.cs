using Vantrel.Core.Interface;

namespace Vantrel.Core;

/// <summary>
/// Sounds of a weapon's shots. The local player's weapon has its own: one for the outside, one for the sight. Single shots
/// overlap; automatic fire is one long sound that goes on as long as shots follow each other.
/// </summary>
public abstract class BaseFireSystemSndxComponent<T> : GameComponent<T>, IPawnControlledComponent where T : struct
{
    /// <summary>Distance from the camera, in metres, beyond which shots of other units are silent.</summary>
    private const float MaxFireSoundDistance = 300;

    private const int MaxOverlayInstances = 5;

    /// <summary>Minimum seconds until the sound of a single shot counts as over.</summary>
    private const float MinOverlayTime = 2;

    /// <summary>Sounds of single shots that still play, the oldest first.</summary>
    private readonly List<Overlay> _overlays = [];

    private readonly record struct Overlay(SoundEventRef Event, SoundInstance Instance, float EndTime);

    private readonly Lifetime _life = new();
    private bool _isBotControl;
    private bool _stopped;

    /// <summary>Whether the last shot sounds as it does through the sight.</summary>
    private bool _isFireInterior;

    /// <summary>The time at which automatic fire ends unless another shot follows.</summary>
    private float _shotEndTime;

    // Heard outside, heard through the sight, and heard from other units' weapons.
    private KeptSound _exterior, _interior, _others;

    /// <summary>Whether the sound moves with the muzzle instead of staying where the shot was fired.</summary>
    protected virtual bool FollowsMuzzle => false;

    protected abstract BulletSndxSound? GetBulletSound();

    /// <summary>The muzzle.</summary>
    protected abstract Transform GetFFPoint();
    protected abstract bool IsZoomState();

    /// <summary>True unless the weapon belongs to the local player.</summary>
    protected abstract bool IsBot();

    public override void OnActivate()
    {
        base.OnActivate();
        Prepare();
    }

    /// <summary>Plays one shot.</summary>
    public void Play()
    {
        if (GetBulletSound() is not { } sound)
            return;

        if (_isBotControl && IsFarAway())
            return;

        bool isGoingOn = GameTime.Now <= _shotEndTime;
        _shotEndTime = GameTime.Now + sound.shotDuration;
        _isFireInterior = !_isBotControl && IsZoomState();

        if (sound.playFromStart)
        {
            PlayOverlay(sound);
            return;
        }

        foreach (KeptSound loop in (ReadOnlySpan<KeptSound>)[_exterior, _interior, _others])
        {
            loop.Instance.SetPosition(GetFFPoint().Position);
            if (!isGoingOn)
                loop.Instance.Start();
        }
    }

    /// <summary>Ends the sounds that are over, and moves those that follow the muzzle. Called once a frame.</summary>
    public void OnUpdated()
    {
        if (GetBulletSound() is not { } sound)
            return;

        if (sound.playFromStart)
        {
            for (int i = _overlays.Count - 1; i >= 0; i--)
            {
                if (_overlays[i].EndTime < GameTime.Now)
                    EndOverlay(i);
                else if (FollowsMuzzle)
                    _overlays[i].Instance.SetPosition(GetFFPoint().Position);
            }

            return;
        }

        foreach (KeptSound loop in FollowsMuzzle ? [_exterior, _interior, _others] : (ReadOnlySpan<KeptSound>)[])
            loop.Instance.SetPosition(GetFFPoint().Position);

        bool isShot = GameTime.Now <= _shotEndTime;
        _exterior.SetShot(isShot && !_isFireInterior);
        _interior.SetShot(isShot && _isFireInterior);
        _others.SetShot(isShot);
    }

    /// <summary>Stops and releases all sounds of the weapon. Repeated calls do nothing.</summary>
    public void Stop()
    {
        if (_stopped)
            return;

        _stopped = true;
        _life.End();
        if (SndxEventPool.IsValid)
        {
            for (int i = _overlays.Count - 1; i >= 0; i--)
                EndOverlay(i);
            _exterior.Return();
            _interior.Return();
            _others.Return();
        }

        _exterior = _interior = _others = default;
    }

    public void OnControllerChanging() { }

    /// <summary>Changes the sounds if the local player takes over the weapon or gives it up: his weapons have a set of their own.</summary>
    public void OnControllerChanged()
    {
        if (IsBot() == _isBotControl)
            return;

        Stop();
        Prepare();
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        Stop();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _overlays.Clear();
        _isBotControl = _stopped = _isFireInterior = false;
        _shotEndTime = 0;
    }

    private void Prepare()
    {
        _stopped = false;
        _isBotControl = IsBot();
        PrepareEvents(_life.Begin()).Forget("The sounds of a weapon");
    }

    private async Task PrepareEvents(CancellationToken token)
    {
        if (GetBulletSound() is not { } sound)
            return;

        if (_isBotControl)
        {
            _others = await PrepareEvent(sound.aiFireEvent, token);
            return;
        }

        _exterior = await PrepareEvent(sound.exteriorFireEvent, token);
        _interior = await PrepareEvent(sound.interiorFireEvent, token);
    }

    /// <summary>Loads a sound. Cancelled if the sounds are stopped meanwhile: the component may then already have others.</summary>
    private async Task<KeptSound> PrepareEvent(SoundEventRef sound, CancellationToken token)
    {
        bool isLoaded = await SoundBankManager.Instance.AsyncTryLoadEvent(sound);
        token.ThrowIfCancellationRequested();
        if (!isLoaded)
            return default;

        SoundInstance instance = SndxEventPool.Instance.Rent(sound);
        instance.SetPosition(GetFFPoint().Position);
        return new KeptSound(sound, instance);
    }

    private void PlayOverlay(BulletSndxSound sound)
    {
        if (_overlays.Count >= MaxOverlayInstances)
            EndOverlay(0);

        SoundEventRef shot = (_isBotControl ? _others : _isFireInterior ? _interior : _exterior).Event;
        if (shot.IsEmpty)
            return;

        SoundInstance instance = SndxEventPool.Instance.Rent(shot);
        instance.SetPosition(GetFFPoint().Position);
        instance.SetParameter(SndxParameterConst.ON_SHOT, 1);
        instance.Start();
        _overlays.Add(new Overlay(shot, instance, GameTime.Now + MathF.Max(sound.shotDuration, MinOverlayTime)));
    }

    private void EndOverlay(int index)
    {
        SndxEventPool.Instance.Return(_overlays[index].Event, _overlays[index].Instance, isImmediate: false);
        _overlays.RemoveAt(index);
    }

    private bool IsFarAway() => CamManager.Instance.GetGameCamera() is { } camera &&
        Vector3.Distance(camera.Transform.Position, GetFFPoint().Position) > MaxFireSoundDistance;

    /// <summary>A sound instance that is kept between shots. Its event is empty until it is ready.</summary>
    private readonly record struct KeptSound(SoundEventRef Event, SoundInstance Instance)
    {
        public void SetShot(bool isShot) => Instance.SetParameter(SndxParameterConst.ON_SHOT, isShot ? 1 : 0);
        public void Return() => SndxEventPool.Instance.Return(Event, Instance, isImmediate: false);
    }
}
