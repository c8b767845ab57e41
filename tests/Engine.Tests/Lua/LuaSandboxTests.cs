/*
 * Tests the limits that a LuaHost sets for scripts: how long they run, how much memory and how
 * many host objects they hold, what they can reach or change, and when their owner is switched
 * off. Some tests use the fixture of the class with its short time limit; those that need other
 * limits or a fresh count make their own LuaFixture or LuaHost. Scripts often do the checking in
 * Lua and return one value, which the C# side compares. Where a script is meant to fail, a second,
 * harmless one usually follows in the same interpreter, to show that it still works.
 */
using System.Diagnostics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Lua;

public sealed class LuaSandboxTests : IDisposable
{
    /// <summary>
    /// xUnit makes a new instance of the class for each case, so each one starts with a fresh
    /// interpreter. The limit is short because a script that loops forever uses it up whole, three
    /// times per case.
    /// </summary>
    private readonly LuaFixture _lua = new(secondsPerCall: 0.1);

    /// <summary>
    /// The test of an ended interpreter has already disposed the fixture when xUnit calls this, so
    /// a second call must do no harm.
    /// </summary>
    public void Dispose() => _lua.Dispose();

    /// <summary>Scripts that would run for minutes or take all memory. None of them may catch the error that ends it.</summary>
    public static TheoryData<string> RunAways =>
    [
        "while true do end",
        "while true do pcall(function() while true do end end) end",
        "repeat local t = setmetatable({}, { __gc = function() while true do end end }) until false",
        "xpcall(function() while true do end end, function() while true do end end)",
        "while true do xpcall(error, function() while true do end end) end",
        "string.find(('a'):rep(5000), '.-.-.-.-b')",
        "for _ in ('a'):rep(5000):gmatch('.-.-.-.-b') do end",
        "('a'):rep(5000):gsub('.-.-.-.-b', '')",
        "('a'):rep(5000):gsub('.-.-.-.-b', {})",
        "local s = ('a'):rep(1 << 25) while true do s:find(('a'):rep(1 << 20) .. 'b', 1, true) end",
        "table.move({}, 1, 1 << 40, 2)",
        "while true do pcall(table.move, {}, 1, 1 << 20, 2) end",
        "string.rep('', 1 << 40)",
        "string.rep('', '1099511627776')",
        "while true do pcall(string.rep, 'x', 1 << 26) end",
        "table.insert(setmetatable({}, { __len = function() return 1 << 40 end }), 1, 1)",
        "local n = 0 table.insert(setmetatable({}, { __len = function() n = n + 1 return n == 1 and 0 or 1 << 40 end }), 1, 1)",
        "table.sort(setmetatable({}, { __len = function() return 1 << 30 end, __index = function() return 1 end }))",
        "local t = {} for i = 1, 1 << 19 do t[i] = i end while true do table.sort(t, rawequal) end",
        "table.concat(setmetatable({}, { __index = function() return 'x' end }), '', 1, 1 << 40)",
        "local s = 'x' for i = 1, 30 do s = s .. s end",
        "local s = ('x'):rep(1 << 25) while true do local t = s .. s end",
        "local s = ('x'):rep(1 << 25) while true do pcall(function() return s .. s .. s end) end",
        "local t = {} while true do t[#t + 1] = ('x'):rep(1 << 20) .. #t end",
        "local function f() return f() end f()",
        "local function f() f() end while true do pcall(f) end",
        "local function f() RangeAPI.Repeat(1, f) end f()",
        "while true do RangeAPI.Repeat(1000, function() end) end",
        "RangeAPI.Repeat(1000, function() while true do end end)",
        "load(('x = 1 '):rep(1 << 22))",
        "load(function() return 'x = 1 ' end)",
        "local t <close> = setmetatable({}, { __close = function() while true do end end })",
        "coroutine.close(coroutine.create(function() end)) while true do coroutine.wrap(function() while true do end end)() end",
        "local c = coroutine.create(function() local t <close> = setmetatable({}, { __close = function() while true do end end }) while true do end end) coroutine.resume(c) coroutine.close(c)",
        "local s = '0x' .. ('1'):rep(1 << 23) while true do local n = s + 1 end",
        "local s = '0x' .. ('1'):rep(1 << 23) while true do coroutine.wrap(function() for _ = 1, 200 do local n = s + 1 end end)() end",
        "while true do os.date(('%c'):rep(500)) end",
        "local s = ('x'):rep(1 << 25) while true do utf8.len(s) end",
        "('a'):rep(300):gsub('', ('%0'):rep(1 << 24))",
        "local c = coroutine.create(function() local t <close> = setmetatable({}, { __close = function() local s = ('x'):rep(1 << 25) while true do s:upper() end end }) coroutine.yield() end) coroutine.resume(c) coroutine.close(c)",
    ];

    /// <summary>
    /// Passing takes two things: each form returns within ten seconds, with or without a
    /// LuaException, and the interpreter then still runs a normal script. An exception of another
    /// type fails the test.
    /// </summary>
    [Theory, MemberData(nameof(RunAways))]
    public void A_script_that_runs_away_ends_and_the_next_one_runs(string script)
    {
        // The script runs alone, then inside a coroutine, which has a Lua state of its own where
        // the limit must hold too. In the third form a pcall catches the error that ends the
        // coroutine, and an endless loop follows, so surviving the first error must not win the
        // script more time.
        foreach (string form in new[] { script, $"coroutine.wrap(function() {script} end)()", $"pcall(coroutine.wrap(function() {script} end)) while true do end" })
        {
            long start = Stopwatch.GetTimestamp();
            try
            {
                // A new owner for each run keeps what happens to it apart from later runs. The
                // interpreter and the globals are those of the fixture, so the check below runs in
                // whatever the runaway left behind.
                _lua.Host.Run(form, "away.lua", _lua.Globals, new LuaOwner("Runaway"));
            }
            catch (LuaException)
            {
                // Most scripts end here, with the error of the limit. A few end without an exception: they catch the error of a refused call
                // themselves.
            }

            // A script that got past the limit would run for minutes. The margin is for a busy machine.
            Assert.InRange(Stopwatch.GetElapsedTime(start).TotalSeconds, 0, 10);
            // A Lua integer arrives as a 64-bit long, hence 4L.
            Assert.Equal(4L, _lua.Run("local n = 0 for i = 1, 4 do n = n + 1 end return n"));
        }
    }

    /// <summary>
    /// A match that covers a whole text of 32 MiB makes another 32 MiB. This test keeps such
    /// matches until one is refused and then compares the host's own count with what must have been
    /// used.
    /// </summary>
    [Fact]
    public void What_a_script_cuts_out_of_texts_counts_as_its_memory()
    {
        using var lua = new LuaFixture();
        // The table is filled with 99 small values first, so storing a match replaces a value and
        // does not make the table grow. The loop stops at the first refused match, and the global
        // "kept" holds the rest alive, so that they still count after the call.
        lua.Run("local s, t = ('x'):rep(1 << 25), table.pack(('x'):rep(99):byte(1, 99)) for i = 1, 99 do if not pcall(function() t[i] = s:match('.*') end) then break end end kept = t");
        // The lower bound is worth eight matches and shows that they are counted at all. All 99
        // would take about 3.1 GiB, so the upper bound shows that the limit stopped the script.
        Assert.InRange(lua.Host.UsedMemory, 256L << 20, 600L << 20);
    }

    [Fact]
    public void A_script_keeps_only_so_many_copies_and_uses_any_number()
    {
        using var lua = new LuaFixture();
        // The global table keeps each copy reachable, so the script has to fail before it holds a
        // hundred.
        Assert.Contains("too many", Assert.Throws<LuaException>(() => lua.Run("kept = {} for i = 1, 100 do kept[i] = Album.Own end")).Message);
        Assert.InRange(lua.Host.HeldObjects, 25, 40);
        // Clearing "kept" lets go of the earlier copies. The new ones are dropped at once, so a
        // hundred of them must pass where a hundred held ones did not. Run throws when a script
        // fails, so getting past this line is the proof.
        lua.Run("kept = nil for i = 1, 100 do local album = Album.Own end");
        Assert.InRange(lua.Host.HeldObjects, 0, 40);
    }

    [Fact]
    public void No_handler_runs_where_the_hook_has_run_out_of_stack()
    {
        // At the end of the stack, an error handler would run without a time limit. The script finds this spot by filling the stack up to a few
        // items, whatever its exact size.
        using var host = new LuaHost { SecondsPerCall = 20 };
        // The counts approach the interpreter's limit of a million stack items. "true" for the
        // first and "false" for the last show that the range really crosses the end of the stack;
        // without that, the zero would mean nothing. The zero says that no handler found itself
        // called from within the hook.
        Assert.Equal("true false 0", host.Run("""
            local items, unlimited, first, last = {}, 0, nil, nil
            for i = 1, 1000000 do items[i] = true end
            local function work() for _ = 1, 3000 do end end
            for count = 999900, 999980 do
              last = xpcall(function() work(table.unpack(items, 1, count)) end, function()
                if debug.traceback():find("in hook") then unlimited = unlimited + 1 end
              end)
              if first == nil then first = last end
            end
            return tostring(first) .. " " .. tostring(last) .. " " .. unlimited
            """, "stack.lua", host.CreateGlobals(), new LuaOwner("Test")));
    }

    [Theory]
    [InlineData("assert(load('\\27Lua'))")]
    [InlineData("load(string.dump(print))")]
    [InlineData("require '../../etc/passwd'")]
    [InlineData("require 'nothing'")]
    [InlineData("string.find = nil")]
    [InlineData("rawset(string, 'find', nil)")]
    [InlineData("local _, t = pairs(string) t.find = nil")]
    [InlineData("getmetatable('').__index = nil")]
    [InlineData("rawset(RangeAPI, 'GetValue', print)")]
    [InlineData("setmetatable(RangeAPI, {})")]
    [InlineData("getmetatable(Shell()).__index = nil")]
    [InlineData("getmetatable(Vector3()).__add = nil")]
    [InlineData("Vector3.Dot = nil")]
    [InlineData("getmetatable(_G).__index = nil")]
    [InlineData("collectgarbage('stop') error('still here')")]
    public void What_others_rely_on_cannot_be_touched(string script)
    {
        // The long brackets carry the script into load without escaping its quotes, so a script
        // here must not contain two closing square brackets in a row. It passes if it does not
        // compile or if it raises an error; only a script that runs to its end fails the test.
        Assert.True(_lua.Run($"local f, problem = load([[{script}]]) return f == nil or not pcall(f)") is true, script);
        // Shows that the shared parts still work: the method call on a text goes through the
        // metatable of strings and gives "aab", and RangeAPI.GetValue adds "4.0".
        Assert.Equal("aab4.0", _lua.Run("return ('xaab'):match('a.*') .. RangeAPI.GetValue('a', 'b', 2)"));
    }

    /// <summary>
    /// The cases try one huge text, many texts of 1 MiB whose sum is large, a long list, sparse
    /// tables and a flood of listeners. The sparse ones matter because Lua may find a length by
    /// doubling: with entries at 1, 2, 4 and so on up to 1 &lt;&lt; 28, a table of only 29 entries
    /// can report a length of 268,435,456.
    /// </summary>
    [Theory]
    [InlineData("RangeAPI.Kind(('a'):rep(1 << 25))")]
    [InlineData("local s = ('a'):rep(1 << 20) for i = 1, 70 do RangeAPI.Kind(s) end")]
    [InlineData("local t = {} for i = 1, 1 << 21 do t[i] = i end RangeAPI.Sum(t)")]
    [InlineData("local t = {} for i = 28, 0, -1 do t[1 << i] = i end RangeAPI.Sum(t)")]
    [InlineData("local t = {} for i = 62, 0, -1 do t[1 << i] = i end RangeAPI.Sum(t)")]
    [InlineData("for i = 1, 1 << 20 do RangeAPI.Register(function() end) end")]
    public void The_game_takes_no_more_from_a_script_than_it_can_bear(string script)
    {
        using var lua = new LuaFixture();
        // The shortened text fits both "too many" and "too much".
        Assert.Contains("too m", Assert.Throws<LuaException>(() => lua.Run(script)).Message);
        // The refusal must not outlast the call: a small text passes again in the same
        // interpreter.
        Assert.Equal("text a", lua.Run("return RangeAPI.Kind('a')"));
        // Listeners registered before the refusal belong to the owner, so ending it must remove
        // them. The count is static and therefore not limited to this fixture.
        lua.Owner.End();
        Assert.Equal(0, RangeAPI.ListenerCount);
    }

    [Fact]
    public void What_takes_the_game_long_is_not_held_against_the_script()
    {
        // The script's loop is long enough for one look at the clock, which is read every 1,000 instructions.
        using var lua = new LuaFixture(secondsPerCall: 0.5);
        // Build runs twice inside the callback and once directly, so its time must be left out at
        // both depths of the call. The result is 3 only if both rounds of the callback finished
        // and the loop after them was not cut off.
        Assert.Equal(3L, lua.Run("local n = 0 RangeAPI.Repeat(2, function() RangeAPI.Build() n = n + 1 end) RangeAPI.Build() for i = 1, 2000 do end return n + 1"));
    }

    [Fact]
    public void Mods_do_not_see_each_others_names()
    {
        // Made before the first script changes its names, so these globals would show the change
        // if the two shared a table.
        LuaGlobals other = _lua.Host.CreateGlobals();
        _lua.Run("print = nil RangeAPI = nil secret = 1");
        // The chain of "and" yields "ok" only if the secret is absent and both removed names are
        // still there.
        Assert.Equal("ok", _lua.Host.Run("return secret == nil and RangeAPI and print and 'ok'", "other.lua", other, _lua.Owner));
    }

    [Fact]
    public void Nothing_that_a_script_can_reach_leads_out()
    {
        // Walks from the globals through all fields and metatables.
        object? found = _lua.Run("""
            local seen, names = {}, {}
            local function walk(value, path)
              if type(value) == 'function' or type(value) == 'string' then names[#names + 1] = path end
              if value == nil or seen[value] or type(value) ~= 'table' and type(value) ~= 'userdata' then return end
              seen[value] = true
              if type(value) == 'table' then for key, item in pairs(value) do walk(item, path .. '.' .. tostring(key)) end end
              local meta = getmetatable(value)
              if type(meta) == 'table' then walk(meta, path .. '<meta>') end
            end
            for _, name in ipairs { 'assert', 'coroutine', 'debug', 'math', 'os', 'string', 'table', 'utf8', 'RangeAPI', 'Shell', 'Fuse', 'Vector3', '_G', 'load', 'require' } do walk(_G[name], name) end
            for _, name in ipairs { 'io', 'package', 'dofile', 'loadfile', 'loadstring', 'module' } do if _G[name] ~= nil then names[#names + 1] = 'FOUND ' .. name end end
            return table.concat(names, '\n')
            """);
        // Each entry is the path by which a function or text was reached. A table is walked only
        // once, under the first path that leads to it, so the script lists the libraries before
        // _G; otherwise their entries would begin with "_G.".
        string[] names = ((string)found!).Split('\n');
        Assert.Contains("string.find", names);
        // Compares the whole list, so a further function that becomes reachable in debug fails the
        // test, as it does for os below.
        Assert.Equal(["debug.traceback"], names.Where(static name => name.StartsWith("debug")));
        // Sorted, because pairs promises no order.
        Assert.Equal(["os.clock", "os.date", "os.difftime", "os.time"], names.Where(static name => name.StartsWith("os.")).Order());
        // The script adds a "FOUND" entry for each global on its list of unwanted names that is
        // not nil. The ending ".dump" catches string.dump under whatever path it was reached.
        Assert.DoesNotContain(names, static name => name.StartsWith("FOUND") || name.EndsWith(".dump"));
    }

    [Fact]
    public void What_is_left_of_an_interpreter_that_has_ended_is_nil()
    {
        // Both handles belong to the interpreter of the fixture, not to the one made next.
        var table = (LuaTable)_lua.Run("return { x = 1 }")!;
        var function = (LuaFunction)_lua.Run("return function() return 1 end")!;
        using var next = new LuaFixture();
        LuaTable own = next.Globals.Table;
        own.Set("thing", table);
        own.Set("call", function);
        // The first interpreter is still alive here: its values already arrive in another one as
        // nil, since a reference has meaning only in the interpreter that made it.
        Assert.Equal("nil nil", next.Run("return type(thing) .. ' ' .. type(call)"));

        // From here on the handle points into an interpreter that is gone. Passing it on must give
        // nil and reading from it null, both without an exception.
        _lua.Dispose();
        own.Set("thing", table);
        Assert.Equal("nil", next.Run("return type(thing)"));
        Assert.Null(table.Get<object>("x"));
    }

    [Fact]
    public void A_mod_that_always_takes_most_of_the_time_is_switched_off_though_no_call_of_it_is_too_long()
    {
        // Only the limit per window is set low. A single call of the loop is meant to stay below
        // the limit per call, so that the sum of many calls is what ends the owner.
        using var host = new LuaHost { SecondsPerWindow = 0.5 };
        var greedy = new LuaOwner("Greedy");
        string last = "";
        host.Failed += (_, message) => last = message;
        var mod = (LuaTable)host.Run("return { work = function() for i = 1, 3000000 do end end }", "greedy.lua", host.CreateGlobals(), greedy)!;
        // Calls through the table are charged to its owner, so it has to be set before the loop.
        mod.Owner = greedy;
        // The bound of 2000 calls lets the test end with a failure if the owner is never switched
        // off.
        for (int i = 0; i < 2000 && !greedy.HasEnded; i++)
            mod.Call("work");
        Assert.True(greedy.HasEnded);
        Assert.Equal("the script is switched off", last);
    }

    [Fact]
    public void Whoever_fails_ten_times_in_a_row_is_switched_off()
    {
        var owner = new LuaOwner("Failing");
        int switchedOff = 0;
        owner.SwitchedOff += () => switchedOff++;
        LuaTable table = Assert.IsType<LuaTable>(_lua.Run("return { fail = function() error('no') end, work = function() end }"));
        table.Owner = owner;

        // Nine failures are one short of the limit.
        for (int i = 0; i < 9; i++)
            Assert.False(table.Call("fail"));
        // The success sets the count back to zero. Without that, the first failure of the next
        // loop would be the tenth in a row and would end the owner too early.
        Assert.True(table.Call("work"));
        for (int i = 0; i < 10; i++)
            table.Call("fail");
        // Nine and ten failed calls make 19 entries; the twentieth is the report of the switching
        // off. The event has fired once.
        Assert.Equal((1, true, 20), (switchedOff, owner.HasEnded, _lua.Failures.Count));
        // Once the owner has ended, the call returns true although "fail" would raise an error:
        // the function is not run, and no failure is added.
        Assert.True(table.Call("fail"));
        Assert.Equal(20, _lua.Failures.Count);
    }
}
