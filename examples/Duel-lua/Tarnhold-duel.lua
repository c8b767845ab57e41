-- The main file: it runs once, before the scripts below "user". "Duel.luaentry" names it.
-- Names that it sets are seen by all scripts of this mod, and by no other.
DUEL = {
  RADIUS = 150,          -- of the ring, in metres
  WINS = 3,              -- who has destroyed the other so often wins
  SECONDS_OUTSIDE = 10,  -- who stays outside for longer is lost
}
