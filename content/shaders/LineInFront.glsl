// A line that shows through whatever stands before it, as a hint for the player.
@include Line
@depth none
