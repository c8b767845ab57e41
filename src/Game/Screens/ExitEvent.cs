namespace Vantrel.Core;

/// <summary>One press of the back key. Whoever claims it first acts; all others leave it alone.</summary>
public sealed class ExitContext
{
    private bool _used;

    /// <summary>True for the first caller only.</summary>
    public bool TryUse()
    {
        if (_used)
            return false;

        _used = true;
        GameLog.Info(LogModule.System, "ExitContext is used");
        return true;
    }
}

/// <summary>
/// A press of the back key. The screens come first, see <see cref="BackKey"/>. What they leave is for those who have nothing on the
/// screen that could be closed: a mode, a selection. Such a handler claims the press before it acts, and the newest one is asked first.
/// </summary>
public sealed class ExitEvent : IEventSource<Action<ExitContext>>
{
    private readonly List<Handler> _actions = [];

    public static ExitEvent Instance { get; } = new();

    /// <summary>Back to the same number after a battle, or somebody forgot to leave.</summary>
    public int Count => _actions.Count;

    public void AddListener(Action<ExitContext> handler) => _actions.Add(new Handler(handler));

    /// <summary>Removes this handler once, if it is there.</summary>
    public void RemoveListener(Action<ExitContext> handler)
    {
        int at = _actions.FindIndex(known => known.Action == handler);
        if (at >= 0)
            _actions.RemoveAt(at);
    }

    public void Invoke(ExitContext context)
    {
        if (BackKey.FindHandler(SceneHost.Current.Service<UiService>().Ui) is { } close && context.TryUse())
            InvokeSafely(close);

        // A handler may close a screen and with it the handlers of all its parts; these are not asked any more.
        Handler[] asked = [.. _actions];
        for (int i = asked.Length - 1; i >= 0; i--)
        {
            if (_actions.Contains(asked[i]))
                InvokeSafely(() => asked[i].Action(context));
        }
    }

    private static void InvokeSafely(Action answer)
    {
        try
        {
            answer();
        }
        catch (Exception e)
        {
            GameLog.Error(LogModule.UI, "A handler of the back key failed:", e);
        }
    }

    /// <summary>One entry of the list. The same action may be there more than once.</summary>
    private sealed class Handler(Action<ExitContext> action)
    {
        public Action<ExitContext> Action => action;
    }
}
