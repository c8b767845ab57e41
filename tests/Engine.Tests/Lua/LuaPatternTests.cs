/*
 * Runs one generated Lua script in two interpreters, a plain KeraLua state and a LuaHost, and
 * requires the same output case by case. The script carries its own random generator with a fixed
 * start value, so both runs make the same texts and patterns and no data has to pass between them.
 * Each line of the output holds the inputs and then the results of the functions, so a mismatch
 * shows the case that caused it.
 */
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Lua;

/// <summary>Differential fuzzing: our pattern matcher against the interpreter's own, in a plain state.</summary>
public sealed class LuaPatternTests
{
    /// <summary>Makes patterns and texts of few letters, so that many match, and returns the results of each function.</summary>
    private const string Script = """
        local state = 12345
        local function random(n) state = (state * 1103515245 + 12345) % 2147483648 return (state >> 8) % n + 1 end
        local function pick(list) return list[random(#list)] end
        local singles = { 'a', 'b', '1', '.', ' ', '%a', '%d', '%w', '%s', '%A', '%p', '%.', '[ab]', '[^a]', '[a-c1]', '[%d_]', '[]]', '[^%s%]', '[a%-]', '%u', '%x', '%g', '%c', '%L', '-', ']', 'z' }
        local others = { '()', '(', ')', '%1', '%2', '%b()', '%bab', '%f[%w]', '%f[%s]', '%f[^a]', '$', '^', '%', '[', '(a*)', '(.-)', '((a)(b))' }
        local letters = { 'a', 'a', 'b', 'b', '1', ' ', '(', ')', '_', 'A', '.', '\n', '\0', 'c', '-', ']' }
        local function text() local t = {} for i = 1, random(14) - 1 do t[i] = pick(letters) end return table.concat(t) end
        local function pattern()
          local t = { random(6) == 1 and '^' or '' }
          for i = 1, random(5) do
            t[#t + 1] = random(4) == 1 and pick(others) or pick(singles) .. pick { '', '', '', '*', '+', '-', '?' }
          end
          if random(8) == 1 then t[#t + 1] = '$' end
          return table.concat(t)
        end
        local function show(ok, ...)
          if not ok then return 'error' end
          local t = table.pack(...)
          for i = 1, t.n do t[i] = tostring(t[i]) end
          return table.concat(t, ',')
        end
        local lines = {}
        for i = 1, 10000 do
          local s, p, from = text(), pattern(), random(8) - 3
          local all = {}
          local fine = pcall(function() for a, b in s:gmatch(p, from) do all[#all + 1] = tostring(a) .. '/' .. tostring(b) end end)
          lines[i] = table.concat({ ('%q %q %d'):format(s, p, from), show(pcall(string.find, s, p, from)), show(pcall(string.match, s, p, from)),
            fine and table.concat(all, ';') or 'error', show(pcall(string.gsub, s, p, '<%0%1>')), show(pcall(string.gsub, s, p, '%%', 2)),
            show(pcall(string.gsub, s, p, { a = 'X', b = false, [1] = 'first' })), show(pcall(string.gsub, s, p, function(a, b) return b end, 3)),
            show(pcall(string.find, s, p, from, true)) }, ' | '):gsub('\n', 'n')
        end
        return table.concat(lines, '\n')
        """;

    [Fact]
    public void It_agrees_with_the_interpreters_own_on_ten_thousand_patterns()
    {
        using var plain = new KeraLua.Lua();
        // DoString returns true when loading or running fails. After false, the script's result
        // lies on top of the stack, where index -1 reads it.
        Assert.False(plain.DoString(Script));
        // The script turns newlines inside a case into the letter n, so that splitting gives
        // exactly one entry per case.
        string[] expected = plain.ToString(-1).Split('\n');

        // The whole script is a single call, so all ten thousand cases have to fit into this
        // limit.
        using var host = new LuaHost { SecondsPerCall = 20 };
        string[] actual = ((string)host.Run(Script, "patterns", host.CreateGlobals(), new LuaOwner("Patterns"))!).Split('\n');
        Assert.Equal(10_000, expected.Length);
        // Guards the generator: if nearly all patterns matched, or nearly none, equal results
        // would prove little. A failed find or match shows as "| nil |". The plain find ends its
        // line without a bar, so its nil is not counted.
        Assert.InRange(expected.Count(static line => line.Contains("| nil |")), 2000, 8000);
        Assert.Equal(expected, actual);
    }
}
