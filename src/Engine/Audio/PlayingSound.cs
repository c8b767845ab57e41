namespace Vantrel.Engine;

/// <summary>
/// An instance of an event, on the scene's side: has a position and parameters, and computes the parameters of its voices. Instances are
/// pooled.
/// </summary>
internal sealed class PlayingSound(AudioService audio)
{
    private const float SpeedOfSound = 343;

    /// <summary>Speed in metres per second, towards or away from the listener, above which the pitch does not change any further.</summary>
    private const float MaxDopplerSpeed = 150;

    /// <summary>Change of speed in metres per second. A greater one at once means that the source or the listener was teleported.</summary>
    private const float TeleportSpeedChange = 150;

    /// <summary>Time constant in seconds with which the pitch follows a change of speed.</summary>
    private const float PitchFollow = 0.1f;

    /// <summary>Exponential decay of a one-shot sound's presence, per second.</summary>
    private const float Decay = 4;

    /// <summary>Fraction of the loudness that a sound loses with each block while it fades out, and when it is cut off.</summary>
    private const float FadeShare = 1 / 30f, CutShare = 1;

    /// <summary>Limits of the pitch, whatever the curves say.</summary>
    private const float MinPitch = 0.05f, MaxPitch = 8;

    private readonly List<Part> _parts = [];

    /// <summary>Parameters of this instance; NaN for those without a value of their own.</summary>
    private float[] _values = [];

    /// <summary>Smoothed parameters for the curves, which may take time to follow a change.</summary>
    private float[] _followed = [];

    /// <summary>Random pitch of the current playback.</summary>
    private float _tuning = 1;
    private SoundSpatialization _path;

    /// <summary>
    /// Distance from the listener's carrier in metres, its recent change per second, and the smoothed value for the Doppler
    /// effect.
    /// </summary>
    private float _distance, _speed, _recession;
    private bool _isStarting, _isFading, _isHeld;

    /// <summary>Seconds of game time since the start.</summary>
    private float _age;

    /// <summary>
    /// Whether the sound was released, and started while game time stood still, such as feedback of the interface. Such a sound plays in
    /// spite of the pause.
    /// </summary>
    private bool _isAnswer;

    /// <summary>Changes whenever the instance is released, so that old handles become invalid.</summary>
    public int Generation { get; private set; }
    public LoadedEvent Event { get; private set; } = null!;
    public Vector3 Position { get; set; }
    public Transform? Node { get; set; }
    public float Volume { get; set; }
    public bool IsPaused { get; set; }
    public bool IsReleased { get; private set; }
    public bool IsPlaying => _isStarting || _parts.Count > 0;

    /// <summary>Loudness at the listener.</summary>
    public float Loudness { get; private set; }

    /// <summary>
    /// Loudness for the choice of audible sounds. Shots that die away give way to the next one, which would otherwise lack its
    /// crack.
    /// </summary>
    public float Presence => Event.Loops ? Loudness : Loudness * MathF.Exp(-Decay * _age);

    /// <summary>Number of the sound's voices that are loud enough to be heard.</summary>
    public int AudibleVoices { get; private set; }

    /// <summary>Whether the sound is among the audible ones.</summary>
    public bool IsHeard { get; private set; }

    public void Take(LoadedEvent sound)
    {
        Event = sound;
        Position = default;
        Node = null;
        Volume = 1;
        IsPaused = IsReleased = IsHeard = _isStarting = _isFading = false;
        Rest();
        if (_values.Length < sound.Parameters.Length)
            (_values, _followed) = (new float[sound.Parameters.Length], new float[sound.Parameters.Length]);
        Array.Fill(_values, float.NaN);
    }

    public float ValueOf(int parameter) => _followed[parameter];

    public void SetParameter(string name, float value)
    {
        int index = Array.IndexOf(Event.Parameters, name);
        if (index >= 0)
            _values[index] = value;
    }

    public void Start()
    {
        FadeOutVoices(CutShare);
        _isStarting = audio.NeedsRefresh = true;
        _isFading = false;
    }

    public void Stop(bool atOnce)
    {
        _isStarting = false;
        if (atOnce)
            FadeOutVoices(CutShare);
        else
            _isFading = true;
    }

    public void Release()
    {
        Generation++;
        IsReleased = true;

        // End loops: after the release, the caller could not stop them any more.
        foreach (Part part in _parts)
            part.Voice.EndLoop();
    }

    /// <summary>Computes the parameters of the sound's voices.</summary>
    /// <param name="listener">Pose of the player's ears.</param>
    /// <param name="master">Factor on the volume of every sound.</param>
    /// <param name="dt">Seconds of game time since the last update.</param>
    /// <param name="isTimeStill">Whether game time stands still.</param>
    public void Update(in ListenerPose listener, float master, float dt, bool isTimeStill)
    {
        _age += dt;
        if (_isStarting)
        {
            _isAnswer = isTimeStill && IsReleased;
            FollowParameters(float.PositiveInfinity);
            BeginVoices();
        }

        _isHeld = IsPaused || isTimeStill && Event.Bus.RestsWithTime && !_isAnswer;
        DropEnded();
        Loudness = 0;
        AudibleVoices = 0;
        if (_parts.Count == 0)
        {
            // Nothing plays, which is the usual case: most of a vehicle's sounds only wait to be started.
            IsHeard = false;
            Rest();
            return;
        }

        Follow(listener, dt);
        FollowParameters(dt);
        float volume = master * Event.Bus.Volume * Volume;
        foreach (Part part in _parts)
        {
            VoiceParameters parameters = ComputeParameters(part, volume);
            float loudness = parameters.Left + parameters.Right;
            bool isAudible = loudness >= AudioService.MinAudibleGain;
            part.Voice.Target = isAudible ? parameters : parameters.At(0);
            if (!isAudible)
                continue;

            AudibleVoices++;
            Loudness = MathF.Max(Loudness, loudness);
        }

        IsHeard &= AudibleVoices > 0;
    }

    /// <summary>Sets whether the sound is among the audible ones. Otherwise it continues silently.</summary>
    public void SetAudible(bool isHeard)
    {
        IsHeard = isHeard;
        if (isHeard)
            return;

        foreach (Part part in _parts)
            part.Voice.Target = part.Voice.Target.At(0);
    }

    private VoiceParameters ComputeParameters(Part part, float volume)
    {
        LoadedLayer layer = part.Layer;

        // Compute the pitch also while the sound is inaudible, or layers that belong together would get out of step.
        float pitch = Math.Clamp(_tuning * layer.Factor(SoundTarget.Pitch, this) * SpeedOfSound / (SpeedOfSound + _recession), MinPitch, MaxPitch);
        if (_path.IsSilent)
            return new VoiceParameters { Pitch = pitch, IsPaused = _isHeld, Fading = _isFading ? FadeShare : 0 };

        volume *= layer.Layer.Volume;
        if (volume > 0)
            volume *= layer.Factor(SoundTarget.Volume, this);
        return new VoiceParameters
        {
            Left = _path.Left * volume * part.Left,
            Right = _path.Right * volume * part.Right,
            ReverbSend = _path.ReverbSend * volume,
            LeftDelay = _path.LeftDelay,
            RightDelay = _path.RightDelay,
            Pitch = pitch,
            Brightness = _path.Brightness,
            IsPaused = _isHeld,
            Fading = _isFading ? FadeShare : 0
        };
    }

    private void BeginVoices()
    {
        _isStarting = false;
        _age = 0;
        _tuning = 1 + Event.Sound.PitchSpread * audio.Random.Range(-1f, 1f);
        foreach (LoadedLayer layer in Event.Layers)
        {
            if (!layer.IsChosenBy(this) || layer.Pick(audio.Random) is not { } sample)
                continue;

            for (int channel = 0; channel < sample.Channels.Length; channel++)
            {
                Voice voice = audio.TakeVoice();
                voice.Begin(sample, channel, layer.Layer.Loops && !IsReleased, layer.Layer.Delay);
                bool isStereo = sample.Channels.Length == 2;
                _parts.Add(new Part(voice, layer, isStereo && channel == 1 ? 0 : 1, isStereo && channel == 0 ? 0 : 1));
            }
        }
    }

    private void FollowParameters(float dt)
    {
        float inertia = Event.Sound.Inertia, fraction = 1 - MathF.Exp(-dt / inertia);
        for (int i = 0; i < Event.Parameters.Length; i++)
        {
            float value = float.IsNaN(_values[i]) ? Event.CommonValues[i] : _values[i];
            (float low, float high) = Event.Ranges[i];

            // Clamp the parameter to the range in which it has an effect, or the smoothed value would need time to come back into that
            // range.
            _followed[i] = inertia > 0 ? float.Lerp(_followed[i], Math.Clamp(value, low, high), fraction) : value;
        }
    }

    private void DropEnded()
    {
        for (int i = _parts.Count - 1; i >= 0; i--)
        {
            if (_parts[i].Voice.IsTakenBack)
                _parts.RemoveAt(i);
        }
    }

    /// <summary>Updates position, distance and spatialization.</summary>
    private void Follow(in ListenerPose listener, float dt)
    {
        if (Event.Sound.FarDistance <= 0)
        {
            _path = SoundSpatialization.Inside;
            return;
        }

        if (Node is not null)
            Position = Node.Position;
        if (Node is { Object.IsGone: true })
            Node = null;
        _path = SoundSpatialization.Between(listener, Position, Event.Sound.NearDistance, Event.Sound.FarDistance);

        float distance = Vector3.Distance(listener.Carrier, Position), speed = dt > 0 && Node is not null && _distance >= 0 ? (distance - _distance) / dt : 0;
        if (MathF.Abs(speed - _speed) < TeleportSpeedChange)
            _recession += (Math.Clamp(speed, -MaxDopplerSpeed, MaxDopplerSpeed) - _recession) * MathF.Min(1, dt / PitchFollow);
        (_distance, _speed) = (distance, speed);
    }

    /// <summary>Forgets the distance. After a rest, the old distance would make the source seem to have moved.</summary>
    private void Rest() => (_distance, _speed, _recession) = (-1, 0, 0);

    /// <summary>Fades out all voices, which end by themselves.</summary>
    private void FadeOutVoices(float fadePerBlock)
    {
        if (_parts.Count == 0)
            return;

        lock (audio.Mixer.Gate)
        {
            foreach (Part part in _parts)
                part.Voice.Target.Fading = fadePerBlock;
        }

        _parts.Clear();
    }

    /// <param name="Voice">The voice that plays.</param>
    /// <param name="Layer">The layer that it belongs to.</param>
    /// <param name="Left">0 for the right half of a stereo recording.</param>
    /// <param name="Right">0 for the left half.</param>
    private readonly record struct Part(Voice Voice, LoadedLayer Layer, float Left, float Right);
}
