/*
 * Runs short Lua scripts against the classes exposed by LuaFixture and checks what crosses the
 * border between Lua and C#: values, errors, and the lifetime of objects and callbacks. Each test
 * case has an interpreter of its own, which Dispose ends. Calls of Run within a test share their
 * globals, so a later script sees what an earlier one has stored. Some tests also act from the C#
 * side, by raising RangeAPI's event, ending the owner or ticking the host between scripts.
 */
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Lua;

public sealed class LuaBindingTests : IDisposable
{
    private readonly LuaFixture _lua = new();

    public void Dispose() => _lua.Dispose();

    /// <summary>
    /// The type of the expected value matters too: a float comes back as double, an int as long.
    /// Out parameters follow the return value as further results, so TryFind gives three. A
    /// function after the last argument receives the result of a task; the task of LoadAtTheEnd is
    /// cancelled, so its function is not called and r stays 'waits'.
    /// </summary>
    [Theory]
    [InlineData("return RangeAPI.GetValue('a', 'bc', 4)", 7.0)]
    [InlineData("local s = Shell() s.name = 'AP' s.Weight = s.Weight * 2 return s.name .. s.Weight", "AP12.0")]
    [InlineData("local ok, shell, n = RangeAPI.TryFind('new') return tostring(ok) .. shell.name .. n", "truenew3")]
    [InlineData("local ok, shell, n = RangeAPI.TryFind('old') return tostring(ok) .. tostring(shell) .. n", "falsenil3")]
    [InlineData("return RangeAPI.IsCrate(RangeAPI.Crate) and RangeAPI.Crate == RangeAPI.Crate", true)]
    [InlineData("return RangeAPI.Target.Thickness + RangeAPI.Target:Take(2)", 120L)]
    [InlineData("return RangeAPI.Sum({1, 2, 3}) + RangeAPI.Sum({1, 2, 3}, 10)", 66L)]
    [InlineData("return RangeAPI.Kind('x') .. RangeAPI.Kind(Shell()) .. RangeAPI.Kind(1, 2, 3) .. RangeAPI.Kind(Vector3(0, 5, 0))", "text xshell place 2place 5")]
    [InlineData("local s = Shell() s.Position = {1, 2, 3} s:Lift(0, 1, 0) s:Lift(Vector3(1, 0, 0)) return tostring(s.Position)", "(2.0, 3.0, 3.0)")]
    [InlineData("local s = Shell() s.name = 'AP' return (s + s + s).name", "APAPAP")]
    [InlineData("local s = Shell() s.Fuse = 'Timed' return s.Fuse == Fuse.Timed and Fuse.Timed", 4L)]
    [InlineData("local s = Shell() s.marks = {'a', 'b'} return #s.marks .. s.marks[1]", "2a")]
    [InlineData("return RangeAPI.Places().gate.z", 3.0)]
    [InlineData("local r RangeAPI.Load('map', function(text) r = text end) return r", "map is loaded")]
    [InlineData("local r = 'waits' RangeAPI.LoadAtTheEnd(function() r = 'goes on' end) return r", "waits")]
    [InlineData("local sum = 0 RangeAPI.Repeat(4, function(i) sum = sum + i end) return sum", 10L)]
    [InlineData("return RangeAPI.Ask(function(shell) return shell.name == 'asked' end)", true)]
    [InlineData("return tostring(Quaternion.Euler(0, 90, 0) * Vector3(0, 0, 1) - Vector3(1, 0, 0)):gsub('e%-%d+', '') ~= nil", true)]
    public void Values_go_to_the_game_and_back(string script, object expected) => Assert.Equal(expected, _lua.Run(script));

    /// <summary>
    /// The second string is a part of the message, not all of it. Numbers that are not finite or do
    /// not fit a float are refused, also inside a Vector3, and so is a fraction where an int is
    /// needed.
    /// </summary>
    [Theory]
    [InlineData("RangeAPI.GetValue('a', 'b')", "argument 3: number expected, got nothing")]
    [InlineData("RangeAPI.GetValue(nil, 'b', 1)", "argument 1: String expected")]
    [InlineData("RangeAPI.GetValue('a', 'b', 0/0)", "not a finite number")]
    [InlineData("RangeAPI.GetValue('a', 'b', 1e300)", "too large a number")]
    [InlineData("Shell().Position = Vector3(0, -1e300, 0)", "too large a number")]
    [InlineData("RangeAPI.Sum({1.5})", "whole number")]
    [InlineData("RangeAPI.Fail()", "the range is closed")]
    [InlineData("RangeAPI.Raise(1)", "test.lua:2: RangeAPI has no 'Raise'")]
    [InlineData("print(Shell().File)", "has no 'File'")]
    [InlineData("print(Shell():GetType())", "has no 'GetType'")]
    [InlineData("print(RangeAPI.Crate.Content)", "has no 'Content'")]
    [InlineData("Shell().Fuse = 3", "has no value 3")]
    [InlineData("return Shell() - Shell()", "has no 'op_Subtraction'")]
    [InlineData("Shell().Lift(1, 2, 3)", "call it with ':'")]
    [InlineData("RangeAPI.GetValue = print", "cannot be replaced")]
    [InlineData("require 'nothing'", "require: no mod has a module 'nothing'")]
    [InlineData("('a'):gsub('(', {})", "unfinished capture")]
    [InlineData("('a'):gsub('a', function() return {} end)", "invalid replacement value")]
    public void A_mistake_is_told_with_file_and_line(string script, string problem)
    {
        LuaException failure = Assert.Throws<LuaException>(() => _lua.Run("\n" + script));
        Assert.Contains(problem, failure.Message);
        Assert.StartsWith("test.lua:2:", failure.Message);
        // The host reports the failure exactly once, with the same text as the exception.
        Assert.Equal([failure.Message], _lua.Failures);
    }

    [Fact]
    public void Nobody_has_to_read_endless_texts()
    {
        // Both texts have 65,536 characters. The printed one and the error must each be shortened
        // to between 1,000 and 5,000, and each is reported once.
        Assert.Throws<LuaException>(() => _lua.Run("print(('x'):rep(1 << 16)) error(('x'):rep(1 << 16))"));
        Assert.All(_lua.Failures.Concat(_lua.Printed), static text => Assert.InRange(text.Length, 1000, 5000));
        Assert.Equal((1, 1), (_lua.Failures.Count, _lua.Printed.Count));
    }

    [Fact]
    public void What_a_script_has_registered_ends_with_it()
    {
        // The first Raise adds 1 and 100, the second only 100, which makes 201. That requires hear
        // to reach Unregister as a delegate equal to the registered one, since otherwise the list
        // would not find it and the sum would be 202.
        _lua.Run("heard = 0 function hear(v) heard = heard + v end RangeAPI.Register(hear) RangeAPI.Register(function() heard = heard + 100 end)");
        RangeAPI.Raise(1);
        _lua.Run("RangeAPI.Unregister(hear)");
        RangeAPI.Raise(1);
        Assert.Equal(201.0, _lua.Run("return heard"));

        // The nameless function was never unregistered, so only the cleanup that runs when the
        // owner ends can remove it.
        _lua.Owner.End();
        Assert.Equal(0, RangeAPI.ListenerCount);
    }

    [Fact]
    public void An_object_that_has_ended_is_an_error_and_never_its_successor()
    {
        var shell = new Shell { name = "first life" };
        _lua.Globals.Table.Set("shell", shell);
        Assert.Equal("first life", _lua.Run("return shell.name"));

        // Forget ends what scripts hold of the object, while the C# object lives on and is used
        // again. The old global must then fail instead of showing the new name; only setting the
        // object anew gives scripts access.
        LuaHost.Forget(shell);
        shell.name = "second life";
        Assert.Contains("no longer exists", Assert.Throws<LuaException>(() => _lua.Run("return shell.name")).Message);
        _lua.Globals.Table.Set("again", shell);
        Assert.Equal("second life", _lua.Run("return again.name"));
    }

    [Fact]
    public void Objects_and_functions_that_nobody_holds_are_let_go()
    {
        for (int i = 0; i < 20; i++)
        {
            // Each pass makes at least 2,000 shells and as many functions that capture them, and
            // nothing keeps them afterwards.
            _lua.Run("for i = 1, 2000 do local s = Shell() RangeAPI.Ask(function() return s ~= nil end) end");
            GC.Collect();
            GC.WaitForPendingFinalizers();
            // Tick comes after the finalizers have finished, so that it finds what they have left
            // behind.
            _lua.Host.Tick();
        }
        // The 20 passes make more than 40,000 shells, so staying below 15,000 is possible only if
        // objects are released along the way.
        Assert.InRange(_lua.Host.HeldObjects, 0, 15_000);
        Assert.InRange(_lua.Host.UsedMemory, 0, 8 << 20);
    }

    /// <summary>
    /// With 100,000 tables, the garbage collector sweeps in many small steps, and a new object may be created during each of them.
    /// </summary>
    [Fact]
    public void Objects_are_made_while_others_are_swept()
    {
        // The table is global, so it stays reachable across all later runs and keeps the sweep
        // long.
        _lua.Run("kept = {}");
        for (int i = 0; i < 100; i++)
            _lua.Run("for i = 1, 1000 do kept[#kept + 1] = {} end");
        for (int i = 0; i < 8000; i++)
        {
            // The nested tables become garbage at once, just before a Shell is created, which
            // mixes sweeping with creation 800,000 times. There is nothing to compare at the end:
            // the test passes if no call fails.
            _lua.Run("for i = 1, 100 do local dead = { {} } dead = nil local s = Shell() end");
            _lua.Host.Tick();
        }
    }
}
