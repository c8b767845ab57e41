namespace Vantrel.Core;

/// <summary>
/// Blend stack of a camera's modes. The newest one gains weight until it covers the others, which are then removed; the picture
/// is the weighted mixture. A mode requested while the stack is being updated follows afterwards.
/// </summary>
public sealed class PlayerCameraModeStack
{
    /// <summary>Maximum number of mode changes in one update: modes that keep switching to each other would freeze the game.</summary>
    private const int MaxModeSwitches = 4;

    private readonly List<IPlayerCameraMode> _registered = [];
    private readonly Dictionary<EPlayerCameraMode, int> _registeredIndices = [];

    /// <summary>The modes that are part of the picture, the newest first.</summary>
    private readonly List<Entry> _stack = [];
    private readonly List<IPlayerCameraModifier> _modifiers = [];
    private (EPlayerCameraMode Mode, bool Restart, bool ForceCut)? _pending;
    private bool _isMutating;
    private bool _isDraining;

    public IPlayerCameraTarget? Target { get; set; }
    public PlayerCameraFrameContext FrameContext { get; set; }
    public int ModeCount => _registered.Count;
    public IPlayerCameraMode? CurrentMode => _stack.Count > 0 ? _stack[0].Mode : null;
    public EPlayerCameraMode ActiveMode => CurrentMode?.Mode ?? EPlayerCameraMode.Unknown;

    public bool IsActive(IPlayerCameraMode mode) => CurrentMode == mode;

    /// <summary>Adds a mode. The first one is the initial mode; a second one of the same kind is ignored.</summary>
    public void RegisterMode(IPlayerCameraMode mode)
    {
        if (!_registeredIndices.TryAdd(mode.Mode, _registered.Count))
            return;

        _registered.Add(mode);
        if (_stack.Count == 0)
            _stack.Add(new Entry(mode) { BlendAlpha = 1, Weight = 1 });
    }

    public void RegisterModifier(IPlayerCameraModifier modifier) => _modifiers.Add(modifier);

    public void BindTarget(IPlayerCameraTarget target) => Target = target;

    public IPlayerCameraMode? GetMode(EPlayerCameraMode id) => _registeredIndices.TryGetValue(id, out int index) ? _registered[index] : null;

    public int GetUserModeCount() => _registered.Count(static mode => mode.CanUserTrigger);

    /// <summary>Switches to a mode. False if it is not registered, or already active and not restarted.</summary>
    /// <param name="id">The mode.</param>
    /// <param name="restart">Restarts an active mode.</param>
    /// <param name="forceCut">Cuts at once, whatever blend the mode asks for.</param>
    public bool SetMode(EPlayerCameraMode id, bool restart = false, bool forceCut = false)
    {
        if (GetMode(id) is not { } mode || IsActive(mode) && !restart)
            return false;

        if (_isMutating)
        {
            EnqueuePending(id, restart, forceCut);
            return true;
        }

        _isMutating = true;
        try
        {
            if (IsActive(mode))
            {
                mode.OnExit();
                mode.OnEnter();
            }
            else
            {
                Push(mode, forceCut);
            }
        }
        finally
        {
            _isMutating = false;
        }

        DrainPending();
        return true;
    }

    /// <summary>Switches to the next mode that the player may choose. False if there is no other.</summary>
    public bool SetNextUserMode()
    {
        int current = CurrentMode is { } mode ? _registered.IndexOf(mode) : 0;
        for (int i = 1; i <= _registered.Count; i++)
        {
            IPlayerCameraMode next = _registered[(Math.Max(current, 0) + i) % _registered.Count];
            if (next.CanUserTrigger)
                return SetMode(next.Mode);
        }

        return false;
    }

    /// <summary>Returns to the initial mode, or restarts it if it is active.</summary>
    public bool ResetMode() => _registered.Count > 0 && SetMode(_registered[0].Mode, restart: true);

    /// <summary>Requests a mode for the end of the present update. Only the last request counts.</summary>
    public void EnqueuePending(EPlayerCameraMode id, bool restart, bool forceCut) => _pending = (id, restart, forceCut);

    /// <summary>Ends all modes, and leaves only the initial one in the stack.</summary>
    public void ExitAllModes()
    {
        if (_stack.Count == 0)
            return;

        _isMutating = true;
        try
        {
            PopFrom(0);
            if (_registered.Count > 0)
                _stack.Add(new Entry(_registered[0]) { BlendAlpha = 1, Weight = 1 });
        }
        finally
        {
            _isMutating = false;
            _pending = null;
        }
    }

    /// <summary>Updates the modes for a physics step.</summary>
    public void TickFixed(in PlayerCameraFrameContext frame)
    {
        FrameContext = frame;
        _isMutating = true;
        try
        {
            foreach (Entry entry in _stack)
                entry.Mode.FixedUpdate();
        }
        finally
        {
            _isMutating = false;
        }

        DrainPending();
    }

    /// <summary>Updates the views of the modes in the stack, blends them and moves the camera.</summary>
    public void Evaluate(in PlayerCameraFrameContext frame, Camera? outputCamera)
    {
        FrameContext = frame;
        if (_stack.Count == 0 || outputCamera is null)
            return;

        _isMutating = true;
        PlayerCameraControlState view;
        try
        {
            view = Blend(frame);
        }
        finally
        {
            _isMutating = false;
        }

        PlayerCameraOutput.Apply(outputCamera, view);
        DrainPending();
    }

    private PlayerCameraControlState Blend(in PlayerCameraFrameContext frame)
    {
        foreach (Entry entry in _stack)
            entry.Mode.Update();
        foreach (Entry entry in _stack)
        {
            entry.Mode.UpdateView(frame, ref entry.View);
            entry.Advance(frame.DeltaTime);
        }

        _stack[^1].Weight = 1;
        PopFrom(_stack.FindIndex(static entry => entry.Weight >= 1) + 1);

        PlayerCameraControlState view = _stack[^1].View;
        for (int i = _stack.Count - 2; i >= 0; i--)
            view = PlayerCameraOutput.BlendOutput(view, _stack[i].View, _stack[i].Weight);
        foreach (IPlayerCameraModifier modifier in _modifiers)
            modifier.Modify(ref view, frame);
        return view;
    }

    /// <summary>
    /// Pushes a mode. If it blends in, it starts from the weight that it already has in the picture. After a
    /// mode that the player cannot choose it cuts: such a mode may turn the hidden views to its own direction,
    /// and restores them only when it ends.
    /// </summary>
    private void Push(IPlayerCameraMode mode, bool forceCut)
    {
        if (forceCut || mode.BlendIn.BlendTime <= 0 || CurrentMode is { CanUserTrigger: false })
        {
            PopFrom(0);
            _stack.Add(new Entry(mode) { BlendAlpha = 1, Weight = 1 });
            mode.OnEnter();
            return;
        }

        float above = 1, weight = 0;
        int index = _stack.FindIndex(entry => entry.Mode == mode);
        Entry moved = index >= 0 ? _stack[index] : new Entry(mode);
        if (index >= 0)
        {
            for (int i = 0; i < index; i++)
                above *= 1 - _stack[i].Weight;
            weight = above * moved.Weight;
            _stack.RemoveAt(index);
        }

        moved.BlendAlpha = moved.Weight = _stack.Count == 0 ? 1 : weight;
        _stack.Insert(0, moved);
        if (index < 0)
            mode.OnEnter();
    }

    /// <summary>Drops an entry and all that lie below it.</summary>
    private void PopFrom(int first)
    {
        for (int i = first; i < _stack.Count; i++)
            _stack[i].Mode.OnExit();
        _stack.RemoveRange(first, _stack.Count - first);
    }

    private void DrainPending()
    {
        if (_isDraining)
            return;

        _isDraining = true;
        try
        {
            for (int i = 0; i < MaxModeSwitches && _pending is { } next; i++)
            {
                _pending = null;
                SetMode(next.Mode, next.Restart, next.ForceCut);
            }

            if (_pending is null)
                return;

            GameLog.Error(LogModule.System, "PlayerCameraModeStack pending switch overflow");
            _pending = null;
        }
        finally
        {
            _isDraining = false;
        }
    }

    private sealed class Entry(IPlayerCameraMode mode)
    {
        public readonly IPlayerCameraMode Mode = mode;

        /// <summary>Progress of the blend from 0 to 1, and the resulting weight.</summary>
        public float BlendAlpha;
        public float Weight;
        public PlayerCameraControlState View = new() { Rotation = Quaternion.Identity };

        public void Advance(float dt)
        {
            if (Weight >= 1)
                return;

            PlayerCameraTransitionParams blend = Mode.BlendIn;
            BlendAlpha = blend.BlendTime <= 0 ? 1 : Math.Clamp(BlendAlpha + dt / blend.BlendTime, 0, 1);
            Weight = BlendAlpha >= 1 ? 1 : blend.GetBlendAlpha(BlendAlpha);
        }
    }
}
