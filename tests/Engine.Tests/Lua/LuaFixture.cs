/*
 * Prepares a LuaHost for tests and supplies the C# types that scripts work on. The constructor
 * opens the exposed types, creates the globals and then collects failures and printed lines in
 * lists that tests can read. Run executes each script with the same globals and owner. The types
 * below cover different cases of the binding: an enum, classes that can be created, copied or only
 * held, inherited members, and a static class with overloads, out parameters, tasks and callbacks.
 * Its listeners are tied to the owner, whose end removes them.
 */
using System.Numerics;
using Vantrel.Engine;

namespace Vantrel.Tests.Lua;

/// <summary>An interpreter with a few exposed classes, and the errors that occurred in it.</summary>
public sealed class LuaFixture : IDisposable
{
    /// <param name="secondsPerCall">Time limit of a call. The default is enough for every script that ends, also on a busy machine.</param>
    public LuaFixture(double secondsPerCall = 20)
    {
        Host = new LuaHost { SecondsPerCall = secondsPerCall };
        // Crate and Target are not in this list, so scripts meet them only as values of RangeAPI.
        foreach (Type type in (Type[])[typeof(RangeAPI), typeof(Shell), typeof(Fuse), typeof(Plate), typeof(Album)])
            Host.OpenType(type);
        Globals = Host.CreateGlobals();
        Host.Failed += (_, message) => Failures.Add(message);
        Host.Printed += Printed.Add;
    }

    public LuaHost Host { get; }
    public LuaGlobals Globals { get; }
    public LuaOwner Owner { get; } = new("Test mod");
    public List<string> Failures { get; } = [];
    public List<string> Printed { get; } = [];

    /// <summary>
    /// The fixed name is what error messages start with, as in "test.lua:2:".
    /// </summary>
    public object? Run(string script) => Host.Run(script, "test.lua", Globals, Owner);

    public void Dispose() => Host.Dispose();
}

/// <summary>
/// Impact is 0 and Timed is 4, which leaves a gap: a script that assigns 3 gets an error.
/// </summary>
[LuaApi]
public enum Fuse { Impact, Timed = 4 }

[LuaApi(CanCreate = true)]
public sealed class Shell
{
    public string name = "";
    public float Weight { get; set; } = 6;
    public Fuse Fuse { get; set; }
    public Vector3 Position { get; set; }
    public List<string> marks = [];
    /// <summary>
    /// Reading this from a script fails as if the property did not exist.
    /// </summary>
    [NotForLua] public string File { get; set; } = "secret";
    public void Lift(Vector3 by) => Position += by;
    /// <summary>
    /// Only the names are joined. The result is a new Shell with the default weight of 6, and both
    /// operands stay unchanged.
    /// </summary>
    public static Shell operator +(Shell one, Shell other) => new() { name = one.name + other.name };
}

/// <summary>A large record of a player: 4 MB.</summary>
[LuaApi(IsCopied = true)]
public sealed class Album
{
    public int[] pictures = new int[1 << 20];
    public static Album Own { get; } = new();
}

/// <summary>A class that is not exposed: scripts can only hold an instance and pass it back.</summary>
public sealed class Crate
{
    public string Content => "tea";
}

[LuaApi]
public class Plate
{
    public int Thickness => 80;
}

[LuaApi]
public interface ITarget
{
    int Take(int hits);
}

/// <summary>
/// The class has no attribute of its own. Scripts reach Thickness through Plate and Take through
/// ITarget, which is implemented explicitly.
/// </summary>
public sealed class Target : Plate, ITarget
{
    /// <summary>
    /// This is a division of whole numbers: 80 / 2 gives 40, and 0 hits throws.
    /// </summary>
    int ITarget.Take(int hits) => Thickness / hits;
}

[LuaApi]
public static class RangeAPI
{
    /// <summary>Listeners of the test on this thread. Tests on other threads run at the same time, each with an interpreter of its own.</summary>
    [ThreadStatic] private static List<Action<float>>? _listeners;
    /// <summary>
    /// The list is created on first use because an initializer on a thread-static field would run
    /// for one thread only and leave null on the others.
    /// </summary>
    private static List<Action<float>> Listeners => _listeners ??= [];

    public static Crate Crate { get; } = new();
    public static ITarget Target { get; } = new Target();
    public static float GetValue(string group, string key, float fallback) => group.Length + key.Length + fallback;
    /// <summary>
    /// The number is set in both cases, so 'old' gives false, null and 3.
    /// </summary>
    public static bool TryFind(string name, out Shell? shell, out int number)
    {
        shell = name == "old" ? null : new Shell { name = name };
        number = name.Length;
        return shell is not null;
    }
    /// <summary>
    /// This compares references, so it is true only if the very same instance comes back from the
    /// script.
    /// </summary>
    public static bool IsCrate(object thing) => thing == Crate;
    public static int Sum(int[] numbers, int times = 1) => numbers.Sum() * times;
    public static string Kind(string text) => "text " + text;
    public static string Kind(Shell shell) => "shell " + shell.name;
    public static string Kind(Vector3 position) => "place " + position.Y;
    public static Dictionary<string, Vector3> Places() => new() { ["gate"] = new(1, 2, 3) };
    public static async Task<string> Load(string name) { await Task.CompletedTask; return name + " is loaded"; }
    public static Task<string> LoadAtTheEnd() => Task.FromCanceled<string>(new CancellationToken(canceled: true));
    /// <summary>
    /// The condition never holds, so this blocks the calling thread for about 200 ms.
    /// </summary>
    public static void Build() => SpinWait.SpinUntil(static () => false, 200);
    public static void Fail() => throw new InvalidOperationException("the range is closed");
    public static void Repeat(int times, Action<int> action) { for (int i = 1; i <= times; i++) action(i); }
    public static bool Ask(Func<Shell, bool> question) => question(new Shell { name = "asked" });

    public static void Register(Action<float> listener)
    {
        Listeners.Add(listener);
        // The listener is also the key under which Unregister withdraws the cleanup. The lambda
        // looks up Listeners when it runs, so the owner has to end on the thread that registered.
        LuaOwner.RegisterCleanup(listener, () => Listeners.Remove(listener));
    }

    public static void Unregister(Action<float> listener)
    {
        Listeners.Remove(listener);
        LuaOwner.RemoveCleanup(listener);
    }

    [NotForLua] public static int ListenerCount => Listeners.Count;
    /// <summary>
    /// The copy lets a listener register or unregister during the call; changing the list while
    /// ForEach runs over it would throw.
    /// </summary>
    [NotForLua] public static void Raise(float value) => Listeners.ToList().ForEach(listener => listener(value));
}
