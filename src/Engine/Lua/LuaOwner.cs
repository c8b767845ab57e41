namespace Vantrel.Engine;

/// <summary>
/// One run of a script, such as a mode from its start to its end, or a behaviour on a vehicle. Owns everything that the script
/// registers with the game meanwhile (listeners, keys, menu options), and removes it when the run ends. Its callbacks do nothing
/// after that.
/// </summary>
/// <param name="mod">The mod's name for players.</param>
public class LuaOwner(string mod)
{
    [ThreadStatic] private static LuaOwner? _current;
    [ThreadStatic] private static List<LuaOwner>? _holders;

    private const int FailuresToSwitchOff = 10;

    /// <summary>
    /// Limit on registrations, far more than any script needs. A script that registers in a loop would slow the game down until the script
    /// ends.
    /// </summary>
    private const int MaxTracked = 20_000;

    private readonly List<(object What, Action GiveBack)> _taken = [];
    private int _failures;

    /// <summary>The owner of the script that is calling the game at the moment. Null while the game acts by itself.</summary>
    public static LuaOwner? Current => _current;

    public string Mod { get; } = mod;
    public bool HasEnded { get; private set; }

    /// <summary>Whether calls into the script do nothing for now. That does not count as a failure.</summary>
    public virtual bool IsSuspended => false;

    /// <summary>Whether the last call into the script has failed. Meaningless once the run has ended.</summary>
    public bool HasJustFailed => _failures > 0;

    /// <summary>
    /// For functions that scripts call: registers how to undo what was just done for the script. Does nothing if the game itself
    /// called.
    /// </summary>
    /// <param name="what">
    /// Identifies the entry for <see cref="RemoveCleanup"/>, compared by value, such as a listener, or a tuple of event and listener.
    /// </param>
    public static void RegisterCleanup(object what, Action giveBack) => _current?.Track(what, giveBack);

    /// <summary>Removes a cleanup that is no longer needed.</summary>
    public static void RemoveCleanup(object what)
    {
        foreach (LuaOwner holder in _holders ?? [])
        {
            int index = holder._taken.FindLastIndex(entry => entry.What.Equals(what));
            if (index < 0)
                continue;
            holder._taken.RemoveAt(index);
            if (holder._taken.Count == 0)
                _holders!.Remove(holder);
            return;
        }
    }

    public void Track(object what, Action giveBack)
    {
        // Drop sounds that have ended: they need no cleanup.
        if (_taken.Count >= MaxTracked)
            _taken.RemoveAll(static entry => entry.What is SoundInstance { IsValid: false });
        if (HasEnded || _taken.Count >= MaxTracked)
        {
            giveBack();
            if (!HasEnded)
                throw new LuaException("the script has registered too much");
            return;
        }
        if (_taken.Count == 0 && !(_holders ??= []).Contains(this))
            _holders.Add(this);
        _taken.Add((what, giveBack));
    }

    /// <summary>Raised when the script is switched off: after repeated failures, or at once if it has run out of time or memory.</summary>
    public event Action? SwitchedOff;

    internal void Succeeded() => _failures = 0;

    /// <returns>True if this failure has switched the script off.</returns>
    internal bool HasFailed(bool isFatal)
    {
        if (HasEnded || (!isFatal && ++_failures < FailuresToSwitchOff))
            return false;
        End();
        SwitchedOff?.Invoke();
        return true;
    }

    /// <summary>Undoes all registrations, the latest first. Whatever the script registers after that is undone at once.</summary>
    public void End()
    {
        HasEnded = true;
        while (_taken.Count > 0)
        {
            Action giveBack = _taken[^1].GiveBack;
            _taken.RemoveAt(_taken.Count - 1);
            try
            {
                giveBack();
            }
            catch (Exception e)
            {
                EngineLog.Error($"'{Mod}' ended, but something that it had registered stayed", e);
            }
        }
        _holders?.Remove(this);
    }

    /// <summary>Ends all runs that still have something registered, because the interpreter is being disposed of.</summary>
    internal static void EndAll()
    {
        while (_holders is [.., var last])
        {
            _holders.Remove(last);
            last.End();
        }
    }

    /// <summary>Makes this the current owner until the result is disposed.</summary>
    internal Scope Begin() => new(this);

    internal readonly ref struct Scope
    {
        private readonly LuaOwner? _before;

        public Scope(LuaOwner? owner)
        {
            _before = _current;
            _current = owner;
        }

        public void Dispose() => _current = _before;
    }
}
